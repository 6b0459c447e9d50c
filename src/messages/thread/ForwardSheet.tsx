import { useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { useReachability } from '#/core/net/connection/reachability'
import { FAILURE_TEXTS } from '#/core/net/request/failure'
import { isBlockedText } from '#/core/rules/checkWords'
import type { ChatMessage, ChatThread } from '#/messages/records'
import { isFirstMessage } from '#/messages/store/firstMessages'
import { useCapLeft, useMessages } from '#/messages/store/messagesStore'
import { syncThread } from '#/messages/store/receive/readMessages'
import { PeoplePicker } from '#/people/PeoplePicker'
import { Button } from '#/ui/kit/buttons/Button'
import { FirstHello } from '#/ui/kit/pictures/drawings'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { chatNotice } from './chatNotice'
import { canSend } from './threadView'

/** Whether a message can be forwarded to this conversation. */
const canForwardTo = ({ request, archived, official, blocked }: ChatThread) => !request && !archived && !official && !blocked

/** Support's record has the id of its conversation, which may also be a person's id. */
const faceOf = ({ id, person, support }: ChatThread) => (support ? { ...person, id: -id } : person)

interface ForwardSheetProps {
  message: ChatMessage | null
  /** The conversation that contains the message. */
  from: number
  onClose: () => void
}

/** Sends a copy of a message to other conversations. */
export function ForwardSheet({ message, from, onClose }: ForwardSheetProps) {
  const t = useT()
  const isAnywhere = useMessages(({ threads }) => threads.some((thread) => thread.id !== from && canForwardTo(thread)))
  return (
    <Sheet open={message !== null} onClose={onClose} title={t('chat.forward.title')} size={isAnywhere ? 0.8 : undefined}>
      {message && <Choice message={message} from={from} onClose={onClose} />}
    </Sheet>
  )
}

function Choice({ message, from, onClose }: { message: ChatMessage; from: number; onClose: () => void }) {
  const t = useT()
  const num = useNum()
  const threads = useMessages((state) => state.threads)
  const messagesLeft = useCapLeft()
  const [chosen, setChosen] = useState<number[]>([])
  const places = threads.filter((thread) => thread.id !== from && canForwardTo(thread))
  const begun = places.filter((thread) => chosen.includes(thread.id) && isFirstMessage(thread)).length

  function toggleThread(thread: ChatThread): void {
    if (chosen.includes(thread.id)) setChosen(chosen.filter((id) => id !== thread.id))
    else if (isFirstMessage(thread) && begun >= messagesLeft) chatNotice('msg.cap.blocked')
    else setChosen([...chosen, thread.id])
  }
  async function forwardMessage(): Promise<void> {
    haptic('medium')
    onClose()
    const words = message.text
    // Links and the like need somebody who has answered before, which only the messages show.
    if (isBlockedText(words, 'request')) {
      const unknown = places.filter(({ id, last, messages }) => chosen.includes(id) && last && !messages.length)
      const loaded = await Promise.all(unknown.map(({ id }) => syncThread(id)))
      if (loaded.includes(false)) return chatNotice(FAILURE_TEXTS[useReachability.getState().isUnreachable ? 'offline' : 'server'])
    }
    const open = chosen.filter((id) => canSend(id, words, !!message.photo))
    const sent = useMessages.getState().forward(from, message.id, open)
    // If a conversation didn't take it, an alert has already said so.
    if (sent.length && sent.length === chosen.length)
      chatNotice(useReachability.getState().isUnreachable ? 'upload.pill.offline' : 'chat.act.forwarded')
  }

  if (!places.length) return <EmptyState small drawing={<FirstHello />} title={t('chat.forward.none')} />
  return (
    <div className="flex flex-col gap-1 pb-2">
      <PeoplePicker
        rows
        people={places.map(faceOf)}
        chosen={places.flatMap((thread) => (chosen.includes(thread.id) ? faceOf(thread).id : []))}
        onPick={({ id }) => toggleThread(places.find((thread) => faceOf(thread).id === id)!)}
      />
      <div className="sticky -bottom-5 -mb-5 bg-surface pt-3 pb-5">
        <Button variant="primary" size="lg" block disabled={!chosen.length} onClick={forwardMessage}>
          {t('chat.forward.cta')}
          {chosen.length > 1 && ` · ${num(chosen.length)}`}
        </Button>
      </div>
    </div>
  )
}
