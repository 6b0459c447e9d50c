import { ChevronRight } from 'lucide-react'
import { useNum, useT } from '#/core/i18n/hooks'
import { SAVED_MATCH_LIFE_MS, type SavedLudoMatch } from '#/games/ludo/bot/ludoMatchStore'
import { LUDO_HOME } from '#/games/ludo/rules/ludoGrid'
import { OWN_SEAT } from '#/games/ludo/rules/ludoSeats'
import { Countdown } from '#/games/platform/hub/Countdown'
import { GameArt } from '#/games/platform/hub/GameArt'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'

interface ResumeLudoCardProps {
  match: SavedLudoMatch
  now: number
  onResume: () => void
}

/** A saved game of ludo that the user can continue. */
export function ResumeLudoCard({ match: { game, at }, now, onResume }: ResumeLudoCardProps) {
  const t = useT()
  const num = useNum()
  const home = (game.progress[OWN_SEAT] ?? []).filter((steps) => steps === LUDO_HOME).length
  return (
    <ListGroup>
      <ListRow
        lead={<GameArt game="monch" size="sm" className="size-11 rounded-field" />}
        title={t('game.resume.title')}
        hint={t('game.resume.sub', { n: num(home), of: num(game.cfg.pawns) })}
        onClick={onResume}
        trailing={
          <span className="flex items-center gap-1">
            <Countdown left={at + SAVED_MATCH_LIFE_MS - now} calm />
            <ChevronRight aria-hidden="true" size={18} className="mirror text-ink-faint" />
          </span>
        }
      />
    </ListGroup>
  )
}
