import type { ChatMessage } from '#/messages/records'
import { useMessages } from '#/messages/store/messagesStore'

/** A voice note as the player needs it. */
export interface VoiceRef {
  /** The message's. */
  id: string
  threadId: number
  src: string
  /** In seconds. */
  duration: number
}

export const threadOfVoice = ({ threadId }: VoiceRef) => useMessages.getState().threads.find((thread) => thread.id === threadId)

/** The message of a note, also when it has got its number since the note began. */
export const isMessageOf =
  ({ id }: VoiceRef) =>
  (message: ChatMessage): boolean =>
    message.id === id || message.clientId === id

/** What is heard after a note: the next one of the same conversation, whoever spoke. */
export function nextVoiceAfter(note: VoiceRef): VoiceRef | null {
  const messages = threadOfVoice(note)?.messages ?? []
  const place = messages.findIndex(isMessageOf(note))
  const next = place < 0 ? undefined : messages.slice(place + 1).find(({ voice, deleted }) => voice && !deleted)
  return next?.voice ? { id: next.id, threadId: note.threadId, src: next.voice.src, duration: next.voice.duration } : null
}
