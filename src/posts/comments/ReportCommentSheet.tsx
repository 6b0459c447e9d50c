import { useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { dropFormDraft, useFormDraft } from '#/core/storage/formDrafts'
import { ReasonRow } from '#/safety/reports/ReasonRow'
import { ReportDone } from '#/safety/reports/ReportDone'
import { Button } from '#/ui/kit/buttons/Button'
import { TextArea } from '#/ui/kit/fields/TextArea'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useLastValue } from '#/ui/kit/useLastValue'
import { reportComment } from './reportedComments'

const MAX_NOTE_LENGTH = 280

/** The reasons to choose from, with the server's name for each. */
const REASONS = { rude: 'harass', spam: 'spam', hate: 'harass', sexual: 'nudity' } as const
type Reason = keyof typeof REASONS
const ALL = Object.keys(REASONS) as Reason[]

interface ReportCommentSheetProps {
  post: number
  /** The sheet is open while this is set. */
  id: number | null
  onClose: () => void
}

export function ReportCommentSheet({ post, id, onClose }: ReportCommentSheetProps) {
  const t = useT()
  const [openFor, setOpenFor] = useState<number | null>(null)
  const [reasons, setReasons] = useState<readonly Reason[]>([])
  const form = `report:comment:${useLastValue(id)}`
  const [{ note }, write] = useFormDraft(form, { note: '' })
  const [done, setDone] = useState(false)
  if (id !== null && id !== openFor) {
    setOpenFor(id)
    setReasons([])
    setDone(false)
  }

  function close() {
    setOpenFor(null)
    onClose()
  }
  function sendReport() {
    if (id === null) return
    const ticked = ALL.filter((reason) => reasons.includes(reason))
    reportComment(
      post,
      id,
      ticked.map((reason) => REASONS[reason]),
      note,
    )
    dropFormDraft(form)
    haptic('success')
    setDone(true)
  }

  if (done)
    return (
      <Sheet open={id !== null} onClose={close} title={t('report.done')} header={null}>
        <ReportDone title={t('report.done')} text={t('explore.comment.report.done')} onClose={close} />
      </Sheet>
    )
  return (
    <Sheet
      open={id !== null}
      onClose={close}
      title={t('explore.comment.report')}
      tone="grouped"
      footer={
        <Button variant="primary" size="lg" block disabled={!reasons.length && !note.trim()} onClick={sendReport}>
          {t('explore.comment.report.send')}
        </Button>
      }
    >
      <div className="flex flex-col gap-4 pb-2">
        <p className="text-ink-muted">{t('explore.comment.report.body')}</p>
        <ListGroup>
          {ALL.map((reason) => (
            <ReasonRow
              key={reason}
              label={t(`explore.comment.reason.${reason}`)}
              checked={reasons.includes(reason)}
              onToggle={() => setReasons(reasons.includes(reason) ? reasons.filter((chosen) => chosen !== reason) : [...reasons, reason])}
            />
          ))}
        </ListGroup>
        <TextArea
          value={note}
          maxLength={MAX_NOTE_LENGTH}
          aria-label={t('explore.comment.reason.other')}
          placeholder={t('explore.comment.reason.other')}
          onChange={(event) => write({ note: event.target.value })}
        />
      </div>
    </Sheet>
  )
}
