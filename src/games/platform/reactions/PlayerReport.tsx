import { useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { dropFormDraft, useFormDraft } from '#/core/storage/formDrafts'
import { ReasonRow } from '#/safety/reports/ReasonRow'
import { useReportQueue } from '#/safety/reports/reportQueue'
import { Button } from '#/ui/kit/buttons/Button'
import { Input } from '#/ui/kit/fields/Input'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { usePlayedMatch } from '../match/playedMatch'
import { LUDO_REPORT_REASONS } from './reportReasons'

type Reason = (typeof LUDO_REPORT_REASONS)[number]
const MAX_NOTE_LENGTH = 280

interface PlayerReportProps {
  /** Without a name, the match is reported. */
  name?: string
  /** The id of the player or the match. Without it nothing is sent. */
  targetId?: number
  matchId?: number
  onDone: () => void
}

/** The content of a sheet where the user reports a problem at the table. The report is sent in the background. */
export function PlayerReport({ name, targetId, matchId, onDone }: PlayerReportProps) {
  const t = useT()
  const [reasons, setReasons] = useState<Reason[]>([])
  const key = targetId !== undefined ? `person:${targetId}` : matchId !== undefined ? `table:${matchId}` : null
  const form = `report:${key}`
  // A tap beside the sheet closes it.
  const [{ note }, write] = useFormDraft(form, { note: '' })
  const [playedMatch] = useState(() => usePlayedMatch.getState().id)

  const toggleReason = (reason: Reason) =>
    setReasons(reasons.includes(reason) ? reasons.filter((other) => other !== reason) : [...reasons, reason])
  function sendReport(): void {
    haptic('success')
    // The moderators have to find the match in which it happened.
    const place = targetId !== undefined && playedMatch !== null && `match ${playedMatch}`
    if (key) {
      useReportQueue.getState().add({
        key,
        reasons: reasons.map((reason) => reason.replace('ludo.report.', '')),
        note: [note.trim(), place].filter(Boolean).join(' — '),
      })
      pushAlert({ id: 'report', title: t('ludo.say.reported') })
    }
    dropFormDraft(form)
    onDone()
  }

  return (
    <div className="flex flex-col gap-4">
      <div className="text-center">
        <h2 className="h2">{name ? t('ludo.report.playerTitle', { name }) : t('ludo.report.title')}</h2>
        <p className="text-ink-muted">{t('ludo.report.body')}</p>
      </div>
      <ListGroup>
        {LUDO_REPORT_REASONS.map((reason) => (
          <ReasonRow key={reason} label={t(reason)} checked={reasons.includes(reason)} onToggle={() => toggleReason(reason)} />
        ))}
      </ListGroup>
      <Input
        value={note}
        maxLength={MAX_NOTE_LENGTH}
        placeholder={t('ludo.report.other')}
        aria-label={t('ludo.report.other')}
        onChange={({ target }) => write({ note: target.value })}
      />
      <Button variant="primary" size="lg" block onClick={sendReport}>
        {t('ludo.report.send')}
      </Button>
    </div>
  )
}
