/*
 * Reports a single message of the support team, with a reason and an optional note. The sheet does
 * the sending and tells the result, while the inner form holds the choice and the note. The note
 * is a form draft for each message and is dropped only after a successful report, so a failed one
 * can be repeated without typing it again.
 */
import { useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { FAILURE_TEXTS } from '#/core/net/request/failure'
import { dropFormDraft, useFormDraft } from '#/core/storage/formDrafts'
import { Button } from '#/ui/kit/buttons/Button'
import { Chip } from '#/ui/kit/buttons/Chip'
import { TextArea } from '#/ui/kit/fields/TextArea'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { reportStaffMessage } from './ticketsApi'
import type { TicketMessage } from './ticketsStore'

/**
 * Each value is sent to the server as the reason and also completes the key of its label: "scam"
 * is shown with the text "report.scam". A new reason therefore needs a text as well.
 */
const REASONS = ['harass', 'scam', 'other'] as const
const MAX_NOTE_LENGTH = 300

interface StaffReportSheetProps {
  ticketId: number
  /** The sheet is open while this is set. */
  message: TicketMessage | null
  onClose: () => void
}

/** Lets the user report a reply from the support team. */
export function StaffReportSheet({ ticketId, message, onClose }: StaffReportSheetProps) {
  const t = useT()
  const [busy, setBusy] = useState(false)
  // A message with the id 7 gives "answer:7". The name is also the key of the form, so another
  // message gets a newly mounted form with its own note and no reason chosen.
  const form = `answer:${message?.id}`
  async function sendReport(reason: string, note?: string): Promise<void> {
    if (!message) return
    // While this is set, the sheet ignores attempts to close it, the note is read-only and the
    // button shows that it is loading.
    setBusy(true)
    const sent = await reportStaffMessage(ticketId, message.id, reason, note)
    setBusy(false)
    haptic(sent.ok ? 'success' : 'error')
    if (sent.ok) dropFormDraft(form)
    const title = t(sent.ok ? 'ticket.report.done' : FAILURE_TEXTS[sent.why])
    pushAlert({ id: 'ticket-report', tone: sent.ok ? 'success' : 'warning', title })
    // After a failure, the sheet stays open for another try. This calls `onClose` directly, so the
    // check for `busy` in the sheet's own handler doesn't apply.
    if (sent.ok) onClose()
  }
  return (
    <Sheet open={message !== null} onClose={() => busy || onClose()} title={t('ticket.report.staff')}>
      <Form key={form} form={form} busy={busy} onSend={sendReport} />
    </Sheet>
  )
}

interface FormProps {
  /** Its unsent text is stored under this name. */
  form: string
  busy: boolean
  /**
   * `note` is undefined if the user wrote nothing but spaces.
   */
  onSend: (reason: string, note?: string) => void
}

function Form({ form, busy, onSend }: FormProps) {
  const t = useT()
  // Unlike the note, the reason isn't part of the draft, so it has to be chosen again after the
  // form has been mounted anew.
  const [reason, setReason] = useState<string | null>(null)
  const [{ note }, write] = useFormDraft(form, { note: '' })
  // Sending needs a reason but no note. The button is disabled without one, and its handler checks
  // again, which also narrows the type from null to a string.
  return (
    <div className="flex flex-col gap-4">
      <p className="text-ink-muted">{t('report.note')}</p>
      <div className="flex flex-wrap gap-2">
        {REASONS.map((option) => (
          <Chip key={option} active={reason === option} onClick={() => setReason(option)}>
            {t(`report.${option}`)}
          </Chip>
        ))}
      </div>
      <TextArea
        rows={3}
        maxLength={MAX_NOTE_LENGTH}
        aria-label={t('report.detail')}
        placeholder={t('report.detail')}
        value={note}
        readOnly={busy}
        onChange={(event) => write({ note: event.target.value })}
      />
      <Button
        variant="primary"
        size="lg"
        block
        loading={busy}
        disabled={!reason}
        onClick={() => reason && onSend(reason, note.trim() || undefined)}
      >
        {t('report.send')}
      </Button>
    </div>
  )
}
