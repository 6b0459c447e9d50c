import { ChevronRight } from 'lucide-react'
import { useNum, useT } from '#/core/i18n/hooks'
import { GAME_NAME_KEYS, type GameEntry } from '#/games/platform/gameCatalogue'
import { GameArt } from '#/games/platform/hub/GameArt'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Card } from '#/ui/kit/Card'
import { liveGames } from './catalogue'
import { LiveDot } from './LiveDot'

interface LiveNowStripProps {
  total: number
  entries: readonly GameEntry[]
  onOpen: (game: GameEntry['id']) => void
  /** Leads to a running match. Without one, there is no button. */
  onWatch?: () => void
}

/** How many people are playing now, and which games. */
export function LiveNowStrip({ total, entries, onOpen, onWatch }: LiveNowStripProps) {
  const t = useT()
  const num = useNum()
  return (
    <Card className="p-4">
      <header className="flex items-center gap-2">
        <LiveDot />
        <h2 className="small min-w-0 flex-1 font-bold">{t('games.now', { n: num(total) })}</h2>
        {onWatch && (
          <PlainButton className="hit small inline-flex shrink-0 items-center gap-1 font-bold text-brand" feel="select" onClick={onWatch}>
            {t('games.now.watch')}
            <ChevronRight aria-hidden="true" size={16} className="mirror" />
          </PlainButton>
        )}
      </header>
      <div className="mt-3 grid grid-cols-4 gap-2">
        {liveGames(entries)
          .slice(0, 4)
          .map(({ id, live }) => (
            <PlainButton
              key={id}
              aria-label={`${t(GAME_NAME_KEYS[id])}: ${t('games.live', { n: num(live!) })}`}
              className="flex flex-col items-center gap-1 transition-transform active:scale-95"
              feel="select"
              onClick={() => onOpen(id)}
            >
              <GameArt game={id} size="sm" className="aspect-square h-auto w-14 max-w-full rounded-[18px]" />
              <b className="small text-live tabular-nums">{num(live!)}</b>
            </PlainButton>
          ))}
      </div>
    </Card>
  )
}
