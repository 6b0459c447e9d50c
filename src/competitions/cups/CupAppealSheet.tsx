/*
 * Sends the user's comment on a held prize through `appealCupPrize` and keeps the text as a form
 * draft until it has arrived. A failed attempt leaves the sheet open with the text and an error,
 * while a successful one drops the draft and closes the sheet.
 */
import { useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { dropFormDraft, useFormDraft } from '#/core/storage/formDrafts'
import { Button } from '#/ui/kit/buttons/Button'
import { TextArea } from '#/ui/kit/fields/TextArea'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { appealCupPrize } from './cupActions'

/**
 * Compared with the trimmed length, so spaces around a short text don't help.
 */
const MIN_LENGTH = 10

interface CupAppealSheetProps {
  cupId: string
  open: boolean
  onClose: () => void
}

/** Lets the user comment on a result that is under review. */
export function CupAppealSheet({ cupId, open, onClose }: CupAppealSheetProps) {
  const t = useT()
  // One draft per cup, so the texts for two cups don't mix.
  const form = `cup:${cupId}`
  const [{ text }, write] = useFormDraft(form, { text: '' })
  const [sending, setSending] = useState(false)
  const [failed, setFailed] = useState(false)

  async function sendAppeal(): Promise<void> {
    setSending(true)
    setFailed(false)
    const arrived = await appealCupPrize(cupId, t('cup.appeal.subject'), text.trim())
    setSending(false)
    haptic(arrived ? 'success' : 'error')
    if (!arrived) return setFailed(true)
    dropFormDraft(form, { text })
    onClose()
  }
  // While sending, `sending || onClose()` ignores attempts to close, and the field is read-only,
  // so the text can't drift from what was sent.
  return (
    <Sheet open={open} onClose={() => sending || onClose()} title={t('cup.appeal')}>
      <p className="text-ink-muted">{t('cup.appeal.sub')}</p>
      <div className="my-4">
        <TextArea
          rows={4}
          value={text}
          readOnly={sending}
          aria-label={t('cup.appeal.ph')}
          placeholder={t('cup.appeal.ph')}
          error={failed ? t('cup.appeal.failed') : undefined}
          onChange={({ target }) => write({ text: target.value })}
        />
      </div>
      <Button block variant="primary" size="lg" disabled={text.trim().length < MIN_LENGTH} loading={sending} onClick={sendAppeal}>
        {t('cup.appeal.send')}
      </Button>
    </Sheet>
  )
}
