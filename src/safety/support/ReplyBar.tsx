/*
 * Sends a reply and keeps its text in a form draft named after the ticket, together with the key
 * of the current attempt. Text and key belong together: typing discards the key, and sending
 * stores one before the request starts. Since both outlive the component, a bar that is mounted
 * later can repeat the same attempt.
 */
import { SendHorizontal } from 'lucide-react'
import { useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { isTemporary } from '#/core/net/request/failure'
import { dropFormDraft, useFormDraft } from '#/core/storage/formDrafts'
import { RoundButton } from '#/ui/kit/buttons/RoundButton'
import { cutTyped } from '#/ui/kit/fields/cutTyped'
import { TextArea } from '#/ui/kit/fields/TextArea'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { newTapKey, replyForm, replyToTicket, type TicketError } from './ticketsApi'
import { useTicketsStore } from './ticketsStore'
import { ticketErrorKey } from './ticketTexts'

/**
 * Counted after trimming, so "a " has length 1 and can't be sent.
 */
const MIN_LENGTH = 2
const MAX_LENGTH = 2000
const NOTHING: { text: string; tapKey?: string } = { text: '' }

/** The field for replying in a ticket. If sending fails, the text stays, and retries can't send it twice. */
export function ReplyBar({ id }: { id: number }) {
  const t = useT()
  const num = useNum()
  const openMax = useTicketsStore(({ meta }) => meta.openMax)
  const [{ text, tapKey }, change] = useFormDraft(replyForm(id), NOTHING)
  // A single value, so an old error can't stay visible while a new attempt is running.
  const [state, setState] = useState<'idle' | 'sending' | { why: TicketError }>('idle')
  const error = typeof state === 'object' && ticketErrorKey(state.why)

  function changeText(text: string): void {
    // A changed text is a new message and needs a new key. Under the old one, the server could
    // take it for a repetition of the earlier reply.
    change({ text, tapKey: undefined })
    setState('idle')
  }

  async function sendReply(): Promise<void> {
    haptic('medium')
    // A key left from a failed attempt is used again, which lets the server recognize a reply that
    // it has already stored.
    const key = tapKey ?? newTapKey()
    // Stored before the request, so that the key survives if the bar is unmounted while waiting.
    change({ tapKey: key })
    setState('sending')
    const outcome = await replyToTicket(id, text.trim(), key)
    haptic(outcome.ok ? 'success' : 'error')
    // Drops the draft only if it still has this key. If the user has changed the text in a newly
    // mounted bar meanwhile, the key is gone from the draft and the newer text stays.
    if (outcome.ok) dropFormDraft(replyForm(id), { tapKey: key })
    // Some servers repeat a refusal for the same key.
    else if (!isTemporary(outcome.why)) change({ tapKey: undefined })
    setState(outcome.ok ? 'idle' : { why: outcome.why })
  }

  return (
    <div className="flex flex-col gap-1.5">
      {error && (
        <p role="alert" className="small px-1 text-danger">
          {t(error, { n: num(openMax) })}
        </p>
      )}
      <div className="flex items-end gap-2">
        <div className="min-w-0 flex-1">
          <TextArea
            rows={1}
            maxRows={5}
            aria-label={t('ticket.reply.placeholder')}
            placeholder={t('ticket.reply.placeholder')}
            value={text}
            readOnly={state === 'sending'}
            onChange={(event) => changeText(cutTyped(event.target, MAX_LENGTH).text)}
          />
        </div>
        <RoundButton
          label={t('ticket.reply.send')}
          look="filled"
          tone="brand"
          size="sm"
          className="mb-0.5"
          aria-busy={state === 'sending' || undefined}
          disabled={state === 'sending' || text.trim().length < MIN_LENGTH}
          onClick={sendReply}
        >
          {state === 'sending' ? <Spinner size={18} /> : <SendHorizontal size={20} className="mirror" />}
        </RoundButton>
      </div>
    </div>
  )
}
