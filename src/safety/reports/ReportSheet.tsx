import { Ban, EyeOff } from 'lucide-react'
import { useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { useIsFormerSample } from '#/core/session/withoutAccount'
import { dropFormDraft, useFormDraft } from '#/core/storage/formDrafts'
import { Button } from '#/ui/kit/buttons/Button'
import { TextArea } from '#/ui/kit/fields/TextArea'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { ReasonRow } from './ReasonRow'
import { ReportDone } from './ReportDone'
import { useReportQueue } from './reportQueue'

export const REPORT_REASONS = ['nudity', 'violence', 'harass', 'scam', 'fake', 'other'] as const
type Reason = (typeof REPORT_REASONS)[number]

const MAX_NOTE_LENGTH = 500

export interface Reported {
  /** `u42`, `p7`, `game_review:3`: see `parseReportTarget`. */
  key: string
  /** The name of the person, or of the content's author. May be empty. */
  name: string
  kind: 'person' | 'post'
}

interface ReportSheetProps {
  /** The sheet is open while this is set. */
  target: Reported | null
  onClose: () => void
  /** Called instead of `onClose` after a block, and if the user taps "Close" after a report. */
  onDone?: () => void
  /** Shows a button to see less of this kind. */
  onLess?: () => void
  /** Blocks the person or author with `blockUser`. Without it, there is no button to block. */
  onBlock?: () => void
}

/** Reports a person or their content. The report is queued and sent when there is a connection. An unfinished text stays. */
export function ReportSheet({ target: requestedTarget, onClose, onDone = onClose, onLess, onBlock }: ReportSheetProps) {
  const t = useT()
  const target = useIsFormerSample(requestedTarget?.key) ? null : requestedTarget
  const [step, setStep] = useState<'ask' | 'reported' | 'blocked' | 'both'>('ask')
  const [reasons, setReasons] = useState<Reason[]>([])
  const form = `report:${target?.key}`
  const [{ note, kept }, write] = useFormDraft<{ note: string; kept?: string }>(form, { note: '' })
  const [openFor, setOpenFor] = useState<string>()
  if (target?.key !== openFor) {
    setOpenFor(target?.key)
    setStep('ask')
    setReasons((kept?.split(' ') ?? []).flatMap((name) => REPORT_REASONS.find((reason) => reason === name) ?? []))
  }

  const name = target?.name || t('report.somebody')
  const onlyOther = reasons.length === 1 && reasons[0] === 'other'
  function toggleReason(reason: Reason): void {
    const next = reasons.includes(reason) ? reasons.filter((chosen) => chosen !== reason) : [...reasons, reason]
    setReasons(next)
    write({ kept: next.join(' ') })
  }

  const isFilledIn = reasons.length > 0 && !(onlyOther && !note.trim())
  function queueReport(): void {
    if (!target || !isFilledIn) return
    useReportQueue.getState().add({ key: target.key, reasons, note: note.trim() })
    dropFormDraft(form)
  }

  function sendReport() {
    haptic('warning')
    queueReport()
    setStep('reported')
  }

  function blockAndReport() {
    haptic('warning')
    queueReport()
    onBlock?.()
    setStep(isFilledIn ? 'both' : 'blocked')
  }

  if (step !== 'ask') {
    const texts =
      step === 'reported'
        ? { title: t('report.done'), text: t(target?.kind === 'person' ? 'report.done.person' : 'report.done.body') }
        : { title: t(step === 'both' ? 'report.both' : 'report.blocked'), text: t('report.blocked.body', { name }) }
    return (
      <Sheet open={target !== null} onClose={step === 'reported' ? onClose : onDone} title={texts.title} header={null}>
        <ReportDone {...texts} onClose={onDone} />
      </Sheet>
    )
  }
  return (
    <Sheet
      open={target !== null}
      onClose={onClose}
      title={t('report.title')}
      tone="grouped"
      footer={
        <Button variant="primary" size="lg" block disabled={!isFilledIn} onClick={sendReport}>
          {t('report.send')}
        </Button>
      }
    >
      <div className="flex flex-col gap-4 pb-2">
        <p className="text-ink-muted">{t('report.body', { name })}</p>
        <ListGroup>
          {REPORT_REASONS.map((reason) => (
            <ReasonRow
              key={reason}
              label={t(`report.${reason}`)}
              checked={reasons.includes(reason)}
              onToggle={() => toggleReason(reason)}
            />
          ))}
        </ListGroup>
        <TextArea
          value={note}
          maxLength={MAX_NOTE_LENGTH}
          aria-label={t('report.detail')}
          placeholder={t(onlyOther ? 'report.detail.need' : 'report.detail')}
          onChange={(event) => write({ note: event.target.value, kept: reasons.join(' ') })}
        />
        {onLess || onBlock ? (
          <ListGroup hint={t('report.note')}>
            {onLess && <ListRow title={t('report.less')} icon={<EyeOff size={19} />} tone="neutral" chevron={false} onClick={onLess} />}
            {onBlock && (
              <ListRow title={t('report.block', { name })} icon={<Ban size={19} />} danger chevron={false} onClick={blockAndReport} />
            )}
          </ListGroup>
        ) : (
          <p className="tiny px-1 text-ink-muted">{t('report.note')}</p>
        )}
      </div>
    </Sheet>
  )
}
