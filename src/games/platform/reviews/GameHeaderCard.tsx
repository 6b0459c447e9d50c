import { ChevronRight, Star } from 'lucide-react'
import { useRef, useState } from 'react'
import { useT } from '#/core/i18n/hooks'
import { VerifiedBadge } from '#/ui/identity/VerifiedBadge'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { GAME_NAME_KEYS, type GameId } from '../gameCatalogue'
import { GameRatingCard } from './GameRatingCard'
import { useGameRating, useRatingWords } from './gameRating'
import type { ReviewPage } from './gameReviews'

interface GameHeaderCardProps {
  game: GameId
  /** `onDark`: for use on a dark picture. */
  tone?: 'plain' | 'onDark'
  /** Starts with the game's name. */
  withName?: boolean
  className?: string
}

/** The maker and rating of a game, for use beside its title. A tap opens its card. */
export function GameHeaderCard({ game, tone = 'plain', withName = false, className }: GameHeaderCardProps) {
  const t = useT()
  const chip = useRef<HTMLButtonElement>(null)
  const [page, setPage] = useState<ReviewPage | null>(null)
  const [open, setOpen] = useState(false)
  const rating = useGameRating(game, page)
  const { stars } = useRatingWords(rating)
  const name = t(GAME_NAME_KEYS[game])
  return (
    <>
      <PlainButton
        ref={chip}
        aria-label={t('games.page.open', { name })}
        className={cn('hit small inline-flex items-center gap-1', tone === 'onDark' ? 'text-white/70' : 'text-ink-muted', className)}
        feel="select"
        onClick={() => setOpen(true)}
      >
        {withName && <span>{name} ·</span>}
        <span>{t('games.maker.kv')}</span>
        <VerifiedBadge kind="account" size={14} />
        {rating && (
          <>
            <span>·</span>
            <Star size={13} aria-hidden="true" className="fill-current text-gold-metal" />
            <span>{stars}</span>
          </>
        )}
        <ChevronRight size={14} aria-hidden="true" className="mirror" />
      </PlainButton>
      {open && <GameRatingCard game={game} chip={chip} rating={rating} page={page} onPage={setPage} onClose={() => setOpen(false)} />}
    </>
  )
}
