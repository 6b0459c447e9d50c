/*
 * Renders one comment of a post with its replies, from the thread in the comments store. The row
 * picks the replies to show, using the list of expanded comments and the user's unwanted ones, and
 * gives the comment and each reply to the same line component. That draws a short placeholder for
 * a removed or unwanted comment, and otherwise the author, text, gif, like button and, for the
 * user's own, the state of sending. Likes, deletions and retries go to the store, and their
 * outcome comes back as a changed `line`; taps on people, seals and replies go to the parent's
 * callbacks.
 */
import { ChevronDown, Ellipsis, Heart } from 'lucide-react'
import { type MouseEvent, memo, type ReactNode, useEffect, useRef, useState } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { isMe } from '#/account/ownIdentity'
import { useCount, useLocale, useNum, useT } from '#/core/i18n/hooks'
import { FAILURE_TEXTS, isTemporary } from '#/core/net/request/failure'
import type { Seal } from '#/core/rules/seal'
import { kindOf } from '#/core/rules/styleCatalogue'
import { cutText } from '#/core/text/cutText'
import { agoLabel } from '#/core/text/durations'
import { langAndDir } from '#/core/text/langAndDir'
import { logActivity, takeBackActivity } from '#/people/activityLog'
import type { Person } from '#/people/person'
import { Avatar } from '#/ui/identity/Avatar'
import { Photo } from '#/ui/identity/Photo'
import { StyledName } from '#/ui/identity/StyledName'
import { VerifiedBadge } from '#/ui/identity/VerifiedBadge'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { announce } from '#/ui/kit/notices/announce'
import { Skeleton } from '#/ui/kit/screens/Skeleton'
import { useLongPress } from '#/ui/kit/taps/useLongPress'
import { useCachedPost } from '../postRecords'
import { commentRoute } from './commentChanges'
import { type CommentAuthor, type CommentLine, rowKey } from './commentLine'
import { useCommentsStore } from './commentsStore'
import { type CommentThread, isUnsent } from './commentThreads'
import { collapseReplies, expandReplies, useExpandedReplies } from './expandedReplies'
import { MentionText } from './MentionText'
import { useUnwantedComments } from './reportedComments'

/** A longer text is cut until the user expands it. */
const LONG_TEXT = 150
/**
 * Must equal the number in the `line-clamp-4` class below. Otherwise text could be clamped without
 * a button to expand it.
 */
const MAX_LINES = 4
/**
 * The longest side of a gif, in CSS pixels.
 */
const LARGEST_GIF = 220

interface LineProps {
  post: number
  line: CommentLine
  /** The current time, from which the comments' ages are calculated. */
  now: number
  /** The author of the post. */
  owner?: Person
  /** Called when a mentioned name is tapped. */
  onProfile: (username: string) => void
  onWriter: (writer: CommentAuthor) => void
  onSeal: (seal: Seal) => void
  /** Absent if comments are closed. */
  onReply?: (line: CommentLine) => void
  /**
   * Called by a long press on the comment and by its button with the three dots.
   */
  onHold: (line: CommentLine) => void
}

/**
 * Stands in for a post that has no thread in the store, so that the lookup of replies needs no
 * special case.
 */
const NO_THREAD: Pick<CommentThread, 'by' | 'kids'> = { by: {}, kids: {} }

/** A comment with its replies. It renders again only when its own data changes. */
export const CommentRow = memo(function CommentRow(props: LineProps) {
  const t = useT()
  const num = useNum()
  const { post, line } = props
  const { id, removed } = line
  const isUnwanted = useUnwantedComments()
  // The selector builds a new array at each call. useShallow compares the elements instead, so the
  // row isn't rendered again for changes in other threads.
  const answers = useCommentsStore(
    useShallow(({ threads }) => {
      const { by, kids } = threads[post] ?? NO_THREAD
      // An id without a record in `by` is skipped, as is a removed reply.
      return (kids[id] ?? []).flatMap((kid) => by[kid] ?? []).filter((kid) => !kid.removed)
    }),
  )
  // The author of the post keeps the unwanted replies in the list, because their placeholders
  // offer to delete them.
  const wanted = answers.filter((kid) => isMe(props.owner?.id) || !isUnwanted(kid))
  // The server counts unwanted replies. If there are no others, their place is shown, so that opening them isn't in vain.
  const kids = wanted.length ? wanted : answers
  const status = useCommentsStore(({ threads }) => threads[post]?.kidStatus[id])
  const open = useExpandedReplies(({ ids }) => ids.includes(id))
  // A removed comment is drawn without its children, so it has no button to open the replies. They
  // are shown unasked instead.
  const showsAll = open || removed
  // Unsent replies are always shown.
  const standing = kids.filter((kid) => !isUnsent(kid)).length
  // Until the replies are loaded, the larger number is the better one: with 5 by the server's
  // count and 2 held here it is 5, and with 0 and one just sent it is 1. Once they are loaded,
  // those at hand count, so 4 visible ones give 4 even if the server said 5.
  const count = status === 'ready' ? standing : Math.max(line.replies, standing)
  const loadReplies = () => void useCommentsStore.getState().expand(post, id)
  // The replies to a deleted comment can still be read.
  const isHeadless = removed && line.replies > 0 && !status
  // Nobody can tap to load these replies, so they are requested on sight. Any status ends the
  // condition, including an error, so a failed load isn't repeated from here; that is left to the
  // retry button.
  useEffect(() => {
    if (isHeadless) void useCommentsStore.getState().expand(post, id)
  }, [isHeadless, post, id])
  return (
    <article>
      <Line {...props} isUnwanted={isUnwanted(line)}>
        {count > 0 && (
          <PlainButton
            aria-expanded={open}
            className="hit flex items-center gap-1.5 text-brand-strong"
            feel="light"
            onClick={() => {
              // Opening requests the replies even if some are already held, since these may be
              // fewer than the server has.
              if (open) return collapseReplies(id)
              expandReplies(id)
              loadReplies()
            }}
          >
            <span aria-hidden="true" className="h-px w-4.5 bg-current opacity-50" />
            {open ? t('explore.comment.hideReplies') : t('explore.comment.showReplies', { n: num(count) })}
            <ChevronDown aria-hidden="true" size={14} className={cn('transition-transform duration-200', open && 'rotate-180')} />
          </PlainButton>
        )}
      </Line>
      {showsAll && status === 'loading' && !kids.length && (
        <div role="status" aria-label={t('explore.comment.loading')} className="ms-16 py-2">
          <Skeleton className="h-3 w-40" />
        </div>
      )}
      {showsAll && status === 'error' && (
        <PlainButton className="hit tiny ms-16 py-2 font-bold text-brand-strong" onClick={loadReplies}>
          {t('explore.comment.retry')}
        </PlainButton>
      )}
      {kids.map((kid) => (showsAll || isUnsent(kid)) && <Line key={rowKey(kid)} {...props} line={kid} isUnwanted={isUnwanted(kid)} />)}
    </article>
  )
})

interface CommentLineProps extends LineProps {
  /** The user has reported it or blocked its author. Only its place is shown. */
  isUnwanted: boolean
  /**
   * The button that opens the replies. Replies themselves are given none.
   */
  children?: ReactNode
}

/**
 * The memo mainly spares the replies: when only the row's own state changes, their props stay
 * equal. A comment with a replies button gets a new element as `children` each time, so it renders
 * along with its row.
 */
const Line = memo(function Line({ post, line, now, owner, isUnwanted, onHold, children, ...actions }: CommentLineProps) {
  const t = useT()
  const { author, body, gif, removed, send } = line
  const isReply = line.parent !== null
  const [whole, setWhole] = useState(false)
  // The hooks have to stay above the early returns below, or their number would change when a
  // comment is removed. A placeholder passes no action, so holding it does nothing.
  const { handlers, wasHeld } = useLongPress(removed || isUnwanted ? undefined : () => onHold(line))
  // With Tailwind's default spacing this is 64px: the padding of 16, a large avatar of 36 and the
  // gap of 12. A reply thus starts where the text of its parent does, and so do the placeholders.
  const indent = isReply && 'ps-16'
  if (removed) return <p className={cn('small px-4 py-2.5 text-ink-faint italic', indent || 'ps-16')}>{t('explore.comment.removed')}</p>
  // The button for the replies stays available here, unlike on a removed comment, as unwanted
  // comments can have replies worth reading.
  if (isUnwanted)
    return (
      <div className={cn('tiny flex min-h-9 flex-wrap items-center gap-x-4 px-4 py-1 font-bold text-ink-muted', indent || 'ps-16')}>
        <span className="font-normal text-ink-faint italic">{t('explore.comment.hidden')}</span>
        {isMe(owner?.id) && (
          <PlainButton className="hit text-danger" onClick={() => void useCommentsStore.getState().remove(post, line.id)}>
            {t('explore.comment.delete')}
          </PlainButton>
        )}
        {children}
      </div>
    )

  // An empty username also falls back to the name, which `??` wouldn't do.
  const shown = author.username || author.name
  const openProfile = () => actions.onWriter(author)
  const { onReply } = actions
  // A comment that is still being sent or has failed can't be replied to.
  const mayReply = onReply !== undefined && send === 'ok'
  // Replies are never shortened. A text of 151 characters is long, and so is one of five short
  // lines; one of exactly 150 characters in four lines is not.
  const isLong = !isReply && (body.length > LONG_TEXT || body.split('\n').length > MAX_LINES)
  // Shrinks to fit and never enlarges: 440 × 330 gives min(1, 0.5, 0.67) = 0.5, so 220 × 165,
  // while 100 × 80 stays as it is. With known sizes the browser can reserve the space before the
  // gif loads. If a side is 0, the scale is null and CSS limits apply instead.
  const scale = gif && gif.w > 0 && gif.h > 0 ? Math.min(1, LARGEST_GIF / gif.w, LARGEST_GIF / gif.h) : null
  return (
    <div
      {...handlers}
      data-comment={line.id}
      className={cn('flex select-none gap-3 px-4', isReply ? 'py-1.5' : 'pt-2.5 pb-0.5', indent)}
      onClickCapture={(event: MouseEvent) => {
        // Letting go after a long press can still produce a click. It is caught in the capture
        // phase, before the buttons inside see it; otherwise holding the avatar would also open
        // the profile.
        if (!wasHeld()) return
        event.preventDefault()
        event.stopPropagation()
      }}
    >
      <PlainButton aria-label={shown} className="hit h-fit shrink-0 rounded-full" onClick={openProfile}>
        <Avatar
          src={author.avatar}
          fallback={author.fallback}
          gold={author.gold}
          aura={kindOf(author.style?.aura)}
          size={isReply ? 28 : 36}
        />
      </PlainButton>
      <div className="min-w-0 flex-1">
        <div className="tiny flex items-center gap-1.5">
          <PlainButton dir="ltr" className="min-w-0 truncate font-bold text-[13px] leading-5" onClick={openProfile}>
            <StyledName gold={author.gold} look={author.style} className={cn(line.mine && !author.gold && 'text-brand')}>
              {shown}
            </StyledName>
          </PlainButton>
          {author.seal && (
            <VerifiedBadge kind={author.seal} size={isReply ? 14 : 18} onClick={isReply ? undefined : () => actions.onSeal(author.seal!)} />
          )}
          <Age at={line.at} now={now} />
          {line.authorLiked && <LikedByOwner owner={owner} />}
          {send === 'ok' && (
            <PlainButton
              aria-label={t('explore.comment.more')}
              className="hit ms-auto text-ink-faint"
              feel="select"
              onClick={() => onHold(line)}
            >
              <Ellipsis size={16} />
            </PlainButton>
          )}
        </div>
        {body && (
          <p
            {...langAndDir(body)}
            className={cn(
              'wrap-anywhere [text-align:-webkit-match-parent] whitespace-pre-wrap text-[14px] leading-6',
              isLong && !whole && 'line-clamp-4',
            )}
          >
            <MentionText text={body} onProfile={actions.onProfile} />
          </p>
        )}
        {isLong && (
          <PlainButton className="tiny font-bold text-ink-muted" onClick={() => setWhole(!whole)}>
            {t(whole ? 'explore.comment.less' : 'explore.comment.more')}
          </PlainButton>
        )}
        {gif && (
          <img
            src={gif.url}
            alt={t('explore.comment.gif')}
            width={scale ? Math.round(gif.w * scale) : undefined}
            height={scale ? Math.round(gif.h * scale) : undefined}
            style={scale ? undefined : { maxWidth: `min(100%, ${LARGEST_GIF}px)`, maxHeight: LARGEST_GIF }}
            loading="lazy"
            decoding="async"
            draggable={false}
            className="my-1 rounded-2xl bg-surface-2"
          />
        )}
        {line.mine && <CommentSendState post={post} line={line} />}
        {!isReply && (mayReply || children) && (
          <div className="tiny flex min-h-7 items-center gap-4 font-bold text-ink-muted">
            {mayReply && (
              <PlainButton className="hit" onClick={() => onReply(line)}>
                {t('explore.comment.reply')}
              </PlainButton>
            )}
            {children}
          </div>
        )}
      </div>
      {send === 'ok' && <LikeLine post={post} line={line} size={isReply ? 17 : 20} />}
    </div>
  )
})

/**
 * Has no timer of its own: the age moves on when the parent passes a new `now`.
 */
function Age({ at, now }: { at: number; now: number }) {
  return <span className="shrink-0 text-ink-faint">· {agoLabel(at, now, useLocale())}</span>
}

/**
 * The role and label make photo and heart one image for screen readers. The owner may be absent,
 * and the heart is drawn even then.
 */
function LikedByOwner({ owner }: Pick<LineProps, 'owner'>) {
  return (
    <span role="img" aria-label={useT()('explore.comment.byAuthor')} className="relative size-4 shrink-0">
      <Photo src={owner?.photos[0]} fallback={owner?.fallback} tiny className="rounded-full" />
      <Heart aria-hidden="true" size={10} fill="currentColor" className="-end-1 -bottom-0.5 absolute text-love" />
    </span>
  )
}

/**
 * Keeps no state: the heart and the number follow the line in the store. A count of 0 is left out.
 */
function LikeLine({ post, line, size }: Pick<LineProps, 'post' | 'line'> & { size: number }) {
  const t = useT()
  const count = useCount()
  const { id, liked, likes, body, author } = line
  return (
    <PlainButton
      aria-label={t('explore.viewer.like')}
      aria-pressed={liked}
      className={cn(
        'hit tiny grid h-fit min-w-9 shrink-0 justify-items-center gap-px pt-0.5 tabular-nums transition active:scale-90',
        liked ? 'text-love' : 'text-ink-muted',
      )}
      feel="light"
      onClick={() => {
        // The key of the log entry: taking back a like finds it by the same route it was logged
        // with.
        const route = commentRoute(post, id)
        if (liked) takeBackActivity('comment.like', route)
        else logActivity({ kind: 'comment.like', subject: cutText(body, 90), who: author.id, route })
        // Serves both ways. No direction is passed, so `liked` above must be the state before the
        // tap.
        useCommentsStore.getState().like(post, id)
      }}
    >
      <Heart aria-hidden="true" size={size} fill={liked ? 'currentColor' : 'none'} />
      {likes > 0 && count(likes)}
    </PlainButton>
  )
}

/**
 * Read once, when the module loads, so the store must keep these same functions throughout.
 */
const { retry, drop, editUnsent } = useCommentsStore.getState()

/** Shows that the user's own comment is still being sent or has failed. Screen readers announce the result. */
function CommentSendState({ post, line: { id, send, why = 'offline' } }: Pick<LineProps, 'post' | 'line'>) {
  const t = useT()
  // Only an explicit false means closed. If the post isn't cached, comments count as open.
  const isClosed = useCachedPost(post)?.allowComments === false
  const mayRetry = isTemporary(why)
  // Closed comments come first, as neither retrying nor editing would help, and only discarding is
  // offered. A temporary failure can be retried unchanged; for others the text names the reason
  // and the button leads to editing.
  const failed = isClosed ? 'explore.comment.closed' : mayRetry ? 'explore.comment.unsent' : FAILURE_TEXTS[why]
  // Starts with the current state, so a comment that had already failed or been sent when it
  // appeared isn't announced. Only a change away from 'sending' is.
  const last = useRef(send)
  useEffect(() => {
    if (last.current === 'sending' && send !== 'sending') announce(t(send === 'ok' ? 'explore.comment.sent' : failed))
    // Recorded on every run, so that a new language or failure text doesn't repeat the
    // announcement.
    last.current = send
  }, [send, failed, t])
  // Must come after the effect, and the parent must render this component for sent comments too.
  // If it were unmounted on success, nothing would announce it.
  if (send === 'ok') return null
  if (send === 'sending') return <p className="tiny min-h-7 py-1 text-ink-faint">{t('explore.comment.sending')}</p>
  return (
    <p className="tiny flex min-h-7 flex-wrap items-center gap-x-4 font-bold">
      <span className="text-danger">{t(failed)}</span>
      {!isClosed && (
        <PlainButton className="hit text-brand-strong" onClick={() => (mayRetry ? retry : editUnsent)(post, id)}>
          {t(mayRetry ? 'explore.comment.retry' : 'explore.comment.edit')}
        </PlainButton>
      )}
      <PlainButton className="hit text-ink-muted" onClick={() => drop(post, id)}>
        {t('explore.comment.discard')}
      </PlainButton>
    </p>
  )
}
