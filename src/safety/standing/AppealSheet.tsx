import { useState } from 'react'
import type { AccountNotice, Sanction } from '#/core/access/accountStore'
import { haptic } from '#/core/device/haptics'
import { usePick, useT } from '#/core/i18n/hooks'
import { FAILURE_TEXTS, type Failure } from '#/core/net/request/failure'
import { dropFormDraft, useFormDraft } from '#/core/storage/formDrafts'
import { Button } from '#/ui/kit/buttons/Button'
import { TextArea } from '#/ui/kit/fields/TextArea'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { APPEAL_MAX_CHARS, APPEAL_MIN_CHARS } from './banAppeal'
import { sendAppeal, sendNoticeReply } from './notices'
import { sanctionReasonKey, sanctionScopeKey } from './sanctionTexts'

export type AppealSubject = { sanction: Sanction } | { notice: AccountNotice }

interface AppealSheetProps {
  /** The sheet is open while this is set. */
  subject: AppealSubject | null
  onClose: () => void
}

const getFormName = (subject: AppealSubject | null) =>
  !subject ? '' : 'notice' in subject ? `notice:${subject.notice.id}` : `appeal:${subject.sanction.id}`

/** Lets the user appeal a sanction or reply to a warning. The text stays until it was sent. */
export function AppealSheet({ subject, onClose }: AppealSheetProps) {
  const t = useT()
  const pick = usePick()
  const form = getFormName(subject)
  const [{ text }, write] = useFormDraft(form, { text: '' })
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState<Failure | null>(null)

  async function sendAppealText(): Promise<void> {
    if (!subject) return
    haptic('medium')
    setBusy(true)
    setError(null)
    const body = text.trim()
    const sent = 'notice' in subject ? await sendNoticeReply(subject.notice.id, body) : await sendAppeal(subject.sanction.id, body)
    setBusy(false)
    if (!sent.ok) {
      setError(sent.why)
      return haptic('warning')
    }
    dropFormDraft(form, { text })
    onClose()
  }

  const isReply = !!subject && 'notice' in subject
  const about = !subject
    ? ''
    : isReply
      ? subject.notice.title && pick(subject.notice.title)
      : `${t(sanctionScopeKey(subject.sanction.scope))} · ${t(sanctionReasonKey(subject.sanction.reason))}`
  return (
    <Sheet
      open={subject !== null}
      // Stays open until the response shows whether the text has arrived.
      onClose={() => busy || onClose()}
      title={t(isReply ? 'account.reply.title' : 'account.appeal.title')}
      footer={
        <Button variant="primary" size="lg" block loading={busy} disabled={text.trim().length < APPEAL_MIN_CHARS} onClick={sendAppealText}>
          {t('account.appeal.send')}
        </Button>
      }
    >
      <div className="flex flex-col gap-3">
        <p className="text-ink-muted">{about}</p>
        <TextArea
          rows={5}
          value={text}
          readOnly={busy}
          minLength={APPEAL_MIN_CHARS}
          maxLength={APPEAL_MAX_CHARS}
          aria-label={t(isReply ? 'account.reply.title' : 'account.appeal.title')}
          placeholder={t(isReply ? 'account.reply.ph' : 'account.appeal.ph')}
          hint={t('banned.appeal.note')}
          onChange={(event) => write({ text: event.target.value })}
        />
        {error && (
          <p role="alert" className="small text-danger">
            {t(FAILURE_TEXTS[error])}
          </p>
        )}
      </div>
    </Sheet>
  )
}
