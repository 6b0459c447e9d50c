import { Star } from 'lucide-react'
import { useNum, useT } from '#/core/i18n/hooks'
import { GAME_NAME_KEYS, type GameEntry } from '#/games/platform/gameCatalogue'
import { GameArt } from '#/games/platform/hub/GameArt'
import { TOY_ART } from '#/rewards/toys'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Card } from '#/ui/kit/Card'
import { Scroller } from '#/ui/kit/scrolling/Scroller'

interface RateForCoinsStripProps {
  /** In coins. */
  reward: number
  entries: readonly GameEntry[]
  onOpen: (game: GameEntry['id']) => void
}

/** The reward for a first review, and the games that the user can review. */
export function RateForCoinsStrip({ reward, entries, onOpen }: RateForCoinsStripProps) {
  const t = useT()
  const num = useNum()
  const values = { n: num(reward) }
  return (
    <Card className="overflow-hidden bg-gold-soft">
      <header className="flex flex-wrap items-center justify-end gap-3 px-4 pt-4">
        <img src={TOY_ART.coins} alt="" width={56} height={56} draggable={false} className="-my-1 shrink-0" />
        <div className="min-w-30 flex-1">
          <h2 className="h3">{t('games.earn.title')}</h2>
          <p className="tiny text-ink-muted">{t('games.rate.coins.sub', values)}</p>
        </div>
        <b className="small shrink-0 rounded-full bg-gold-fill px-3 py-1 text-on-gold">{t('games.rate.coins', values)}</b>
      </header>
      <Scroller fade={false} className="scrollbar-none flex gap-1 px-2 pt-3 pb-3">
        {entries.map(({ id }) => (
          <PlainButton
            key={id}
            className="flex w-text-19 shrink-0 flex-col items-center gap-1 transition-transform active:scale-95"
            feel="select"
            onClick={() => onOpen(id)}
          >
            <span className="relative">
              <GameArt game={id} size="sm" className="size-14 rounded-[18px]" />
              <span className="-end-1.5 -bottom-1 absolute grid size-5 place-items-center rounded-full bg-surface shadow-elev-1">
                <Star aria-hidden="true" size={12} className="fill-gold-metal text-gold-metal" />
              </span>
            </span>
            <span className="tiny w-full truncate text-center font-medium">{t(GAME_NAME_KEYS[id])}</span>
          </PlainButton>
        ))}
      </Scroller>
    </Card>
  )
}
