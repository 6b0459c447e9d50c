import { Ellipsis, Eye, Heart, MapPin, MessageCircle, Rocket, Send } from 'lucide-react'
import { type RefObject, useState } from 'react'
import { useIsMe, useMyAvatar } from '#/account/ownIdentity'
import { useTickUntil } from '#/core/clock/useNow'
import { haptic } from '#/core/device/haptics'
import { useCount, useLocale, useNum, usePick, useT } from '#/core/i18n/hooks'
import { isSampleId } from '#/core/net/request/sampleIds'
import { langAndDir } from '#/core/text/langAndDir'
import { useIsBlocked } from '#/people/blocked'
import { Avatar } from '#/ui/identity/Avatar'
import { AvatarGroup } from '#/ui/identity/AvatarGroup'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { LinkifiedText } from '#/ui/kit/text/LinkifiedText'
import { useBackClose } from '#/ui/navigation/backStack'
import { useCommentCount } from '../comments/reportedComments'
import { useIsUploading } from '../ownPosts'
import { PendingBadge } from '../PostMarks'
import type { Post } from '../post'
import { isLikedNow, likesNow, sharesNow, usePostActions, viewsNow } from '../postActions'
import { newViewsSince, usePostViewsStore } from '../postViewsStore'
import { isPromoLive, promoLeftMs, usePromotedPosts } from '../promoteStore'
import { promoSpanShort, promoteSpanText } from '../promoteTexts'
import { PollOverlay } from './PollOverlay'
import { useTopLikers } from './postPeople'
import { ReelAction } from './ReelAction'
import type { ReelActions } from './reelActions'
import { SeekBar } from './SeekBar'

interface ReelColumnProps extends ReelActions {
  post: Post
  live: boolean
  /** Index of the visible frame. */
  frame: number
  /** The video that the seek bar controls; null if there is none. */
  video: RefObject<HTMLVideoElement | null> | null
}

/** Everything that is shown on top of a post, in its lower half. */
export function ReelColumn({ post, live, frame, video, ...actions }: ReelColumnProps) {
  const t = useT()
  const count = useCount()
  const isPersian = useLocale() === 'fa'
  const isOwn = useIsMe()(post.author.id)
  const me = useMyAvatar()
  const liked = usePostActions((done) => isLikedNow(done, post))
  const likes = usePostActions((done) => likesNow(done, post))
  const shares = usePostActions((done) => sharesNow(done, post))
  const comments = useCommentCount(post)
  const promoted = usePromotedPosts(({ promos }) => isPromoLive(promos[post.id]))
  // The post isn't on the server yet. It has no link and can't be promoted, and reactions to it would be lost.
  const onItsWay = useIsUploading(post.id)
  const { onAuthor, onComments, onShare, onMore, onBoost } = actions
  const { author, media = [], vote, allowComments } = post
  const isBlocked = useIsBlocked()
  const tags = (post.tags ?? []).filter(({ id }) => !isBlocked(id))
  const hasClips = media.some((frame) => frame.video)
  const bait = t(allowComments ? 'explore.comment.bait' : 'explore.comment.closed')
  // An open poll needs the room of the post's details.
  const [votes, setVotes] = useState(false)
  useBackClose(live && votes, () => setVotes(false))

  const withHaptic = (kind: 'light' | 'select' | 'medium', act: () => void) => () => {
    haptic(kind)
    act()
  }
  return (
    <div className="reel-column pointer-events-none absolute inset-x-0 bottom-0 z-4 flex flex-col px-4 pb-[calc(var(--kv-safe-bottom)+12px)] [&_:is(button,a,section,[role])]:pointer-events-auto">
      <div className="reel-shade" />
      {vote && (
        <div className="mb-3">
          <PollOverlay id={post.id} vote={vote} isOwn={isOwn} open={votes} disabled={onItsWay} onOpen={setVotes} />
        </div>
      )}
      {media.length > 1 && (
        <div aria-hidden="true" className="mb-2 flex justify-center gap-1.5">
          {media.map((_, k) => (
            <span
              // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the frame
              key={k}
              className={cn('h-1.5 rounded-full transition-all duration-200', k === frame ? 'w-3.5 bg-white' : 'w-1.5 bg-white/42')}
            />
          ))}
        </div>
      )}
      <PlainButton className="flex h-12 w-fit max-w-full items-center gap-2.5" onClick={withHaptic('light', () => onAuthor(author))}>
        <PersonAvatar person={author} size={42} className="rounded-full ring-2 ring-white/90" />
        <PersonName person={author} className="h2" />
        {author.online && <span role="img" aria-label={t('around.online')} className="size-2 shrink-0 rounded-full bg-live" />}
      </PlainButton>
      {!votes && <Caption post={post} onOpen={actions.onOpen} onBlank={onItsWay ? undefined : () => onComments(post)} />}
      {tags.length > 0 && !votes && (
        <div className="small mt-1.5 flex items-center gap-2 opacity-92">
          <span className="flex">
            {tags.slice(0, 3).map((person) => (
              <PlainButton
                key={person.id}
                aria-label={person.name}
                className="hit -ms-2 rounded-full ring-2 ring-black/70 first:ms-0"
                onClick={withHaptic('light', () => onAuthor(person))}
              >
                <PersonAvatar person={person} size={24} />
              </PlainButton>
            ))}
          </span>
          <span className="min-w-0 truncate">
            {t('explore.viewer.with', {
              who: tags
                .slice(0, 2)
                .map(({ name }) => name)
                .join(isPersian ? '، ' : ', '),
            })}
            {tags.length > 2 && ` ${t('explore.viewer.withMore', { n: count(tags.length - 2) })}`}
          </span>
        </div>
      )}
      {post.pending && !votes && (
        <span className="mt-1.5 flex">
          <PendingBadge />
        </span>
      )}
      {!votes && <Figures post={post} live={live} likes={likes} isOwn={isOwn} {...actions} />}
      <div className="mt-1 flex items-center gap-5">
        <ReelAction
          label={t('explore.viewer.like')}
          value={likes > 0 && count(likes)}
          active={liked}
          disabled={onItsWay}
          onClick={withHaptic(liked ? 'select' : 'medium', () => usePostActions.getState().toggleLike(post.id, post.liked))}
        >
          <Heart size={27} fill={liked ? 'currentColor' : 'none'} />
        </ReelAction>
        <ReelAction
          label={t('explore.viewer.comment')}
          value={comments > 0 && count(comments)}
          disabled={onItsWay}
          onClick={withHaptic('select', () => onComments(post))}
        >
          <MessageCircle size={26} />
        </ReelAction>
        <ReelAction
          label={t('explore.viewer.share')}
          value={shares > 0 && count(shares)}
          disabled={onItsWay || isSampleId(post.id) || post.archived || post.pending}
          onClick={withHaptic('select', () => onShare(post))}
        >
          <Send size={25} className="mirror" />
        </ReelAction>
        <span className="flex-1" />
        {isOwn && !promoted && (
          <ReelAction label={t('promote.title')} disabled={onItsWay} onClick={withHaptic('medium', () => onBoost(post))}>
            <Rocket size={25} className="mirror" />
          </ReelAction>
        )}
        <ReelAction label={t(isOwn ? 'post.mine.title' : 'explore.report')} onClick={withHaptic('select', () => onMore(post))}>
          <Ellipsis size={26} />
        </ReelAction>
      </div>
      {/* Keeps the layout in place when the user swipes between a clip and a photo. */}
      {video ? <SeekBar video={video} /> : <span className={hasClips ? 'reel-seek invisible' : 'h-1'} />}
      <PlainButton
        aria-label={bait}
        disabled={onItsWay}
        className="flex items-center gap-2.5 disabled:opacity-45"
        onClick={withHaptic('light', () => actions.onWrite(post))}
      >
        <Avatar src={me.src} fallback={me.fallback} size={34} />
        <span className="small flex min-h-11 flex-1 items-center rounded-full bg-white/14 inset-ring inset-ring-white/14 px-4 text-white/78">
          {bait}
        </span>
      </PlainButton>
    </div>
  )
}

/** Shows two lines until the user taps it. */
function Caption({ post, onOpen, onBlank }: { post: Post; onOpen: ReelActions['onOpen']; onBlank?: () => void }) {
  const t = useT()
  const [whole, setWhole] = useState(false)
  const caption = post.caption.trim()
  if (!caption)
    return (
      <PlainButton aria-label={t('explore.viewer.comment')} disabled={!onBlank} className="hit w-fit leading-5" onClick={onBlank}>
        …
      </PlainButton>
    )
  return (
    <>
      {/* Screen readers find no links inside a button, so this isn't one. For them and for keys, there is a button below. */}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the button does the same */}
      <div
        role="presentation"
        {...langAndDir(caption)}
        className={cn(
          'reel-caption wrap-anywhere [text-align:-webkit-match-parent] mt-1 select-none whitespace-pre-wrap leading-[26px]',
          // If the text runs against the page's direction, the dots at the cut are in the margin.
          whole ? 'scrollbar-none max-h-[40dvh] overflow-y-auto' : '-me-4 line-clamp-2 pe-4',
        )}
        onClick={() => setWhole(!whole)}
      >
        <LinkifiedText text={caption} onOpen={onOpen} tags={post.hashtags ?? []} />
      </div>
      <PlainButton
        aria-expanded={whole}
        className="small sr-only w-fit font-bold focus-visible:not-sr-only"
        onClick={() => setWhole(!whole)}
      >
        {t('explore.viewer.caption')}
      </PlainButton>
    </>
  )
}

interface FiguresProps extends Pick<ReelActions, 'onLikers' | 'onViewers' | 'onBoost'> {
  post: Post
  live: boolean
  likes: number
  isOwn: boolean
}

/** The likes, views and place of the post. */
function Figures({ post, live, likes, isOwn, onLikers, onViewers, onBoost }: FiguresProps) {
  const t = useT()
  const pick = usePick()
  const num = useNum()
  const count = useCount()
  const views = usePostActions((done) => viewsNow(done, post))
  const fresh = usePostViewsStore(({ seen }) => (isOwn ? newViewsSince(seen, post.id, views) : 0))
  const { likerFaces, place } = post
  const isBlocked = useIsBlocked()
  const visibleFaces = likerFaces?.filter(({ id }) => !isBlocked(id))
  const known = visibleFaces?.length ? visibleFaces : null
  const loadedFaces = useTopLikers(live && likes > 0 && !known ? post.id : null)
  const faces = likes > 0 ? (known ?? loadedFaces) : []
  const who = faces[0]?.name ?? ''

  const seen = (
    <>
      <Eye aria-hidden="true" size={16} />
      {t('explore.viewer.views', { n: count(views) })}
    </>
  )
  return (
    <div className="small mt-2 flex min-h-6 items-center gap-3 text-white/86 empty:hidden">
      {faces.length > 0 && (
        <PlainButton
          aria-label={likes > 1 ? t('likers.rowMore', { who, n: count(likes - 1) }) : t('likers.rowOne', { who })}
          className="hit"
          feel="select"
          onClick={() => onLikers(post)}
        >
          <AvatarGroup items={faces.slice(0, 3).map(({ avatar }) => ({ src: avatar }))} size={24} borderWidth={1.5} />
        </PlainButton>
      )}
      {isOwn ? (
        <PlainButton className="hit flex shrink-0 items-center gap-1.5" feel="select" onClick={() => onViewers(post)}>
          {seen}
          {fresh > 0 && (
            <b dir="ltr" className="tiny rounded-full bg-count px-1.5 text-white">
              +{num(fresh)}
            </b>
          )}
        </PlainButton>
      ) : (
        views > 0 && <span className="flex shrink-0 items-center gap-1.5">{seen}</span>
      )}
      {isOwn && <PromoChip id={post.id} onClick={() => onBoost(post)} />}
      {place && (
        <span className="flex min-w-0 items-center gap-1">
          <MapPin aria-hidden="true" size={15} className="shrink-0" />
          <span className="truncate">{pick(place)}</span>
        </span>
      )}
    </div>
  )
}

/** Shows how long the post is still promoted. */
function PromoChip({ id, onClick }: { id: number; onClick: () => void }) {
  const t = useT()
  const num = useNum()
  const promo = usePromotedPosts(({ promos }) => promos[id])
  const now = useTickUntil(promo?.until ?? null, true)
  if (!isPromoLive(promo, now)) return null
  const left = promoLeftMs(promo, now)
  return (
    <PlainButton
      aria-label={t('promote.remaining', { n: promoteSpanText(left, num, t) })}
      className="hit tiny flex shrink-0 items-center gap-1 rounded-full bg-count px-2 py-0.5 font-bold text-white"
      feel="medium"
      onClick={onClick}
    >
      <Rocket aria-hidden="true" size={12} className="mirror" />
      {promoSpanShort(left, num, t)}
    </PlainButton>
  )
}
