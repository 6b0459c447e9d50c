import { useT } from '#/core/i18n/hooks'
import { ActiveMatchesList } from '#/games/platform/hub/ActiveMatchesList'
import { useHubList } from '#/games/platform/sampleGames'
import { type ActiveMatch, stillRunning } from '#/games/platform/tables'
import { Sheet } from '#/ui/kit/sheets/Sheet'

interface ActiveMatchesSheetProps {
  open: boolean
  now: number
  onClose: () => unknown
  onPlay: (match: ActiveMatch) => unknown
}

/** All running matches, the most urgent first. */
export function ActiveMatchesSheet({ open, now, onClose, onPlay }: ActiveMatchesSheetProps) {
  const t = useT()
  const running = stillRunning(useHubList('active') ?? [], now)
  return (
    <Sheet open={open} onClose={onClose} title={t('game.active')} tall tone="grouped">
      <ActiveMatchesList matches={running} hidden={0} now={now} onOpen={onPlay} bare />
      {!running.length && <p className="py-6 text-center text-ink-muted">{t('game.active.none')}</p>}
    </Sheet>
  )
}
