import { Ban, Flag } from 'lucide-react'
import { type Ref, useState } from 'react'
import { useNow } from '#/core/clock/useNow'
import { useNum, useT } from '#/core/i18n/hooks'
import type { GameReview, Rating } from '#/games/platform/reviews/gameReviews'
import { MINUTE } from '#/lib/time'
import { blockUser } from '#/safety/blocks/blockUser'
import { ReportSheet } from '#/safety/reports/ReportSheet'
import { Button } from '#/ui/kit/buttons/Button'
import { Card } from '#/ui/kit/Card'
import { FirstHello } from '#/ui/kit/pictures/drawings'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { ListSkeleton } from '#/ui/kit/screens/ListSkeleton'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { ActionSheet } from '#/ui/kit/sheets/ActionSheet'
import { useLastValue } from '#/ui/kit/useLastValue'
import { RatingBars } from './RatingBars'
import { ReviewRow } from './ReviewRow'
import { reviewKey, type useGameReviews } from './useGameReviews'

interface GameReviewsProps {
  rating: Rating | null
  state: ReturnType<typeof useGameReviews>
  ref: Ref<HTMLElement>
}

/** The ratings and reviews of a game. */
export function GameReviews({ rating, state, ref }: GameReviewsProps) {
  const t = useT()
  const num = useNum()
  const { signedIn, page, lost, reviews, loadingMore } = state
  const now = useNow(MINUTE)
  const [menu, setMenu] = useState<GameReview | null>(null)
  const [reported, setReported] = useState<GameReview | null>(null)
  const writer = useLastValue(menu)?.user
  const accused = useLastValue(reported)?.user
  const written = page?.summary.written ?? 0
  return (
    <section ref={ref} className="flex scroll-mt-20 flex-col gap-3">
      <header className="flex items-baseline gap-2 px-1">
        <h2 className="h2">{t('games.reviews')}</h2>
        {written > 0 && <span className="small text-ink-muted">{t('games.reviews.written', { n: num(written) })}</span>}
      </header>
      {rating && rating.count > 0 && <RatingBars avg={rating.avg} count={rating.count} summary={page?.summary ?? null} />}
      {reviews.length > 0 ? (
        <Card className="divide-y divide-line overflow-hidden">
          {reviews.map((review) => (
            <ReviewRow
              key={review.id}
              review={review}
              now={now}
              onHelpful={() => state.toggleHelpful(review)}
              onMore={() => setMenu(review)}
            />
          ))}
        </Card>
      ) : signedIn && lost ? (
        <OfflineState onRetry={state.load} className="py-4" />
      ) : signedIn && !page ? (
        <ListSkeleton rows={3} faces />
      ) : (
        <EmptyState
          small
          drawing={<FirstHello />}
          title={t(!signedIn ? 'games.reviews.account' : rating?.count === 0 ? 'games.rate.first' : 'games.reviews.empty')}
        />
      )}
      {page?.next && (
        <Button block loading={loadingMore} onClick={state.loadMore}>
          {t('games.reviews.more')}
        </Button>
      )}
      <ActionSheet
        open={menu !== null}
        onClose={() => setMenu(null)}
        title={t('games.review.more')}
        actions={[
          { label: t('games.review.report'), icon: <Flag size={19} />, danger: true, onPress: () => setReported(menu) },
          writer && {
            label: t('games.review.block', { name: writer.name }),
            icon: <Ban size={19} />,
            danger: true,
            onPress: () => blockUser(writer),
          },
        ]}
      />
      <ReportSheet
        target={reported && { key: reviewKey(reported.id), name: reported.user?.name ?? '', kind: 'post' }}
        onClose={() => setReported(null)}
        onDone={() => setReported(null)}
        onBlock={accused ? () => blockUser(accused) : undefined}
      />
    </section>
  )
}
