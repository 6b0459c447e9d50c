import { Play, Star } from 'lucide-react'
import type { CSSProperties } from 'react'
import { useDigits, useNum, useT } from '#/core/i18n/hooks'
import { GAME_NAME_KEYS, GAME_TINTS, type GameEntry, gameArtUrl } from '#/games/platform/gameCatalogue'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { LiveDot } from './LiveDot'

interface HeroGameCardProps {
  entry: GameEntry
  onOpen: () => void
  onPlay: () => void
}

const CHIP = 'inline-flex min-h-6 items-center gap-1 rounded-full over-photo px-2.5 font-bold'

/** A game's poster, which opens its page. */
export function HeroGameCard({ entry: { id, isNew, live, rating, seats, minutes }, onOpen, onPlay }: HeroGameCardProps) {
  const t = useT()
  const num = useNum()
  const digits = useDigits()
  const name = t(GAME_NAME_KEYS[id])
  return (
    <article className="game-poster w-[88%] max-w-90 snap-center p-4" style={{ '--game': GAME_TINTS[id] } as CSSProperties}>
      <img src={gameArtUrl(id)} alt="" draggable={false} />
      <PlainButton aria-label={t('games.page.open', { name })} className="absolute inset-0 rounded-[26px]" feel="select" onClick={onOpen} />
      <div className="tiny pointer-events-none relative flex flex-wrap gap-1.5">
        {isNew && <span className={CHIP}>{t('games.new')}</span>}
        {live !== null && live > 0 && (
          <span className={CHIP}>
            <LiveDot />
            {t('games.live', { n: num(live) })}
          </span>
        )}
        {rating && (
          <span className={CHIP}>
            <Star aria-hidden="true" size={12} className="fill-gold-bright text-gold-bright" />
            {digits(rating.avg)}
          </span>
        )}
      </div>
      <h2 className="pointer-events-none relative mt-auto max-w-[62%] text-balance font-bold text-[26px] leading-9">{name}</h2>
      <p className="small pointer-events-none relative text-white/85">
        {t('games.seats', { n: num(seats) })} · {t('games.minutes', { n: num(minutes[0]) })}
      </p>
      <PlainButton
        aria-label={`${t('games.play')}: ${name}`}
        className="small relative mt-3 inline-flex min-h-10 items-center gap-1.5 rounded-full bg-white px-5 font-bold text-black transition-transform active:scale-95"
        feel="medium"
        onClick={onPlay}
      >
        <Play aria-hidden="true" size={15} fill="currentColor" />
        {t('games.play')}
      </PlainButton>
    </article>
  )
}
