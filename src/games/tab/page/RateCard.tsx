import { Pencil } from 'lucide-react'
import { useNum, useT } from '#/core/i18n/hooks'
import { useHasSession } from '#/core/session/tokens'
import { langAndDir } from '#/core/text/langAndDir'
import type { GameReview, ReviewPage } from '#/games/platform/reviews/gameReviews'
import { StarButtons, StarRow } from '#/games/platform/reviews/Stars'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Card } from '#/ui/kit/Card'
import { cn } from '#/ui/kit/cn'
import { CoinArt } from '#/ui/kit/currency/CurrencyArt'
import { ReplyBox } from './ReplyBox'

interface RateCardProps {
  /** The game's name. */
  name: string
  page: ReviewPage | null
  /** It isn't known yet whether the user can rate the game. */
  waiting: boolean
  /** Opens the sheet with this number of stars. */
  onRate: (stars: number) => void
}

/** The user's own review of a game, and what the first one earns. */
export function RateCard({ name, page, waiting, onRate }: RateCardProps) {
  const t = useT()
  const num = useNum()
  const { mine = null, canRate = false, reward = null } = page ?? {}
  const coins = reward && !reward.paid ? reward.coins : 0
  const values = { n: num(coins) }
  const hasAccount = useHasSession()
  const hint = !hasAccount
    ? t('failure.account')
    : canRate
      ? coins > 0
        ? t('games.rate.coins.sub', values)
        : t('games.rate.ask.sub')
      : t('games.rate.play_first')
  const tooShort = mine !== null && coins > 0 && Array.from(mine.body?.trim() ?? '').length < reward!.min
  return (
    <Card className="p-4">
      <header className="flex items-start gap-3">
        <div className="min-w-0 flex-1">
          <h2 className="h2">{mine ? t('games.rate.yours') : t('games.rate.ask', { name })}</h2>
          {!mine && <p className={cn('small text-ink-muted', waiting && 'invisible')}>{hint}</p>}
        </div>
        {coins > 0 && (
          <span className="small inline-flex shrink-0 items-center gap-1.5 rounded-full bg-gold-soft py-1 ps-1.5 pe-3 font-bold text-gold">
            <CoinArt size={20} />
            {t('games.rate.coins', values)}
          </span>
        )}
      </header>
      {mine ? (
        <MyReview review={mine} onEdit={() => onRate(mine.stars)} />
      ) : (
        <div className="mt-2 flex justify-center">
          <StarButtons value={0} size={38} disabled={!canRate} onPick={onRate} />
        </div>
      )}
      {tooShort && (
        <PlainButton
          className="small mt-3 flex w-full items-center gap-2 rounded-field bg-gold-soft px-3 py-2 text-start font-bold text-gold transition-transform active:scale-[0.985]"
          feel="select"
          onClick={() => onRate(mine.stars)}
        >
          <CoinArt size={22} />
          <span className="min-w-0 flex-1">{t('games.rate.nudge', values)}</span>
          <Pencil aria-hidden="true" size={16} />
        </PlainButton>
      )}
    </Card>
  )
}

function MyReview({ review: { stars, body, reply, hidden }, onEdit }: { review: GameReview; onEdit: () => void }) {
  const t = useT()
  return (
    <div className="mt-2">
      <div className="flex items-center justify-between gap-3">
        <StarRow value={stars} size={20} />
        <Button variant="tonal" size="sm" icon={<Pencil size={14} />} onClick={onEdit}>
          {t('games.rate.edit')}
        </Button>
      </div>
      {body && (
        <p {...langAndDir(body)} className="wrap-anywhere mt-1 whitespace-pre-wrap [text-align:-webkit-match-parent]">
          {body}
        </p>
      )}
      {reply && <ReplyBox text={reply} />}
      {hidden && <p className="small mt-2 text-danger">{t('games.rate.hidden')}</p>}
    </div>
  )
}
