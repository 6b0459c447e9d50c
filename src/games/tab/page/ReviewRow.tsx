/*
 * Draws one review as an article: author, stars, age and play count on top, then the text, a reply
 * if there is one, and the button that marks it as helpful. The row keeps no state of its own.
 * Both taps go to the parent through callbacks, so the helpful button changes its colour and count
 * only when the parent passes in a changed review.
 */
import { Ellipsis, ThumbsUp } from 'lucide-react'
import { useLocale, useNum, useT } from '#/core/i18n/hooks'
import { agoLabel } from '#/core/text/durations'
import { langAndDir } from '#/core/text/langAndDir'
import type { GameReview } from '#/games/platform/reviews/gameReviews'
import { StarRow } from '#/games/platform/reviews/Stars'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { IconButton } from '#/ui/kit/buttons/IconButton'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { ReplyBox } from './ReplyBox'

interface ReviewRowProps {
  /**
   * A null `user` leaves out the name and gives the avatar an empty person. Empty text, a missing
   * reply and counts of 0 leave out their parts too.
   */
  review: GameReview
  /** The current time for the review's age, in ms since 1970. */
  now: number
  /**
   * Called for every tap on the helpful button, whether the vote is set or not, so the parent has
   * to work out the direction from `review.voted`.
   */
  onHelpful: () => void
  onMore: () => void
}

/** Another user's review of a game. */
export function ReviewRow({ review: { user, stars, body, at, plays, reply, voted, helpful }, now, onHelpful, onMore }: ReviewRowProps) {
  const t = useT()
  const num = useNum()
  const locale = useLocale()
  // `content-visibility` lets the browser skip layout and painting for rows off screen. The 120px
  // serve as their height until they have been rendered once, which keeps the scroll length
  // roughly right.
  return (
    <article className="px-4 pt-3.5 pb-2.5 [contain-intrinsic-size:auto_120px] [content-visibility:auto]">
      <header className="flex items-center gap-3">
        <PersonAvatar person={user ?? {}} size={36} />
        <div className="min-w-0 flex-1">
          {user && <PersonName person={user} className="small font-bold" />}
          <p className="tiny flex items-center gap-1.5 text-ink-muted">
            <StarRow value={stars} size={12} />
            <span className="shrink-0">{agoLabel(at, now, locale)}</span>
            {plays > 0 && <span className="truncate">· {t('games.review.plays', { n: num(plays) })}</span>}
          </p>
        </div>
        <IconButton label={t('games.review.more')} className="-me-2" onClick={onMore}>
          <Ellipsis size={20} />
        </IconButton>
      </header>
      {body && (
        <p {...langAndDir(body)} className="wrap-anywhere mt-2 whitespace-pre-wrap text-[14px] leading-6 [text-align:-webkit-match-parent]">
          {body}
        </p>
      )}
      {reply && <ReplyBox text={reply} />}
      <PlainButton
        aria-pressed={voted}
        className={cn(
          'hit tiny mt-1.5 inline-flex h-8 items-center gap-1.5 font-bold transition-transform active:scale-95',
          voted ? 'text-brand' : 'text-ink-muted',
        )}
        feel="select"
        onClick={onHelpful}
      >
        <ThumbsUp aria-hidden="true" size={15} className={cn(voted && 'fill-current')} />
        {t('games.review.helpful')}
        {helpful > 0 && <span className="tabular-nums">· {num(helpful)}</span>}
      </PlainButton>
    </article>
  )
}
