import type { ChatMessage } from '#/messages/records'
import { threadById } from '#/messages/store/threads'

/** A voice note, with the data that the player needs. */
export interface VoiceRef {
  /** Id of the message. */
  id: string
  threadId: number
  src: string
  /** In seconds. */
  duration: number
}

export const threadOfVoice = ({ threadId }: VoiceRef) => threadById(threadId)

/** Finds the message of a note, even if it got its id from the server after the note started. */
export const isMessageOf =
  ({ id }: VoiceRef) =>
  (message: ChatMessage): boolean =>
    message.id === id || message.clientId === id

/** The voice note to play next: the following one in the same conversation, from either user. */
export function nextVoiceAfter(note: VoiceRef): VoiceRef | null {
  const messages = threadOfVoice(note)?.messages ?? []
  const place = messages.findIndex(isMessageOf(note))
  const next = place < 0 ? undefined : messages.slice(place + 1).find(({ voice, deleted }) => voice && !deleted)
  return next?.voice ? { id: next.id, threadId: note.threadId, src: next.voice.src, duration: next.voice.duration } : null
}
