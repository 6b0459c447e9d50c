import { Copy, Eye, Heart, MessageCircle, Play, Rocket } from 'lucide-react'
import { memo, type ReactNode } from 'react'
import { useNow } from '#/core/clock/useNow'
import { useCount, useT } from '#/core/i18n/hooks'
import { kindOf } from '#/core/rules/styleCatalogue'
import { DAY } from '#/lib/time'
import type { Person } from '#/people/person'
import { AuraRing } from '#/ui/identity/AuraRing'
import { PersonName } from '#/ui/identity/PersonName'
import { Photo } from '#/ui/identity/Photo'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { useCommentCount } from '../comments/reportedComments'
import { ClipLength } from '../PostMarks'
import { PostPicture } from '../PostPicture'
import type { Post } from '../post'
import { isLikedNow, likesNow, usePostActions } from '../postActions'
import { isPromoLive, usePromotedPosts } from '../promoteStore'
import { boxOf, type PostSize, TILE_IMAGE_SIZES, TILE_SPANS } from './bento'
import { RimBeam } from './RimBeam'

const RIM_LAP_MS = 5200

interface BentoTileProps {
  post: Post
  size: PostSize
  /** Its position in the grid, from 0. */
  column: number
  row: number
  onOpen: (post: Post) => void
}

/** A post in the feed. Small tiles only show the likes, larger ones also the author. */
export const BentoTile = memo(function BentoTile({ post, size, column, row, onOpen }: BentoTileProps) {
  const { kind, author } = post
  const promoted = useIsPromoted(post)
  const isSmall = size === 'small'
  return (
    <PlainButton
      aria-label={[post.caption, author.name].filter(Boolean).join(' — ')}
      style={boxOf({ ...TILE_SPANS[size], column, row })}
      className={cn(
        'bento-tile text-start text-white transition-transform duration-150 ease-kv active:scale-[0.98]',
        promoted && 'is-promoted',
      )}
      feel="light"
      onClick={() => onOpen(post)}
    >
      <PostPicture post={post} sizes={TILE_IMAGE_SIZES[size]} className={promoted ? 'rounded-[14px]' : undefined} />
      {promoted && <RimBeam lap={RIM_LAP_MS} />}
      <span className="absolute start-2 top-2 flex flex-col items-start gap-1">
        {promoted && <PromotedPill />}
        {kind === 'video' && <ClipLength seconds={post.duration} />}
      </span>
      {(post.media?.length ?? 0) > 1 && (
        <span className="absolute end-2 top-2 grid size-6 place-items-center rounded-full bg-black/55">
          <Copy aria-hidden="true" size={12} strokeWidth={2.4} />
        </span>
      )}
      {kind === 'video' && !isSmall && (
        <span className="absolute top-[44%] left-1/2 grid size-12 -translate-x-1/2 -translate-y-1/2 place-items-center rounded-full inset-ring inset-ring-white/40 bg-white/25">
          <Play aria-hidden="true" size={20} fill="currentColor" className="translate-x-px" />
        </span>
      )}
      <span
        className={cn(
          'bento-band tiny absolute inset-x-0 bottom-0 grid gap-1 font-medium',
          isSmall && 'is-small',
          size === 'tall' && 'is-tall',
          promoted && 'inset-x-0.5 bottom-0.5 rounded-b-[14px]',
        )}
      >
        {!isSmall && <AuthorLine author={author} seal={size !== 'tall'} />}
        <Numbers post={post} size={size} />
      </span>
    </PlainButton>
  )
})

/** Uses the server's flag until the phone knows when the promotion ends. */
function useIsPromoted({ id, promoted }: Post): boolean {
  const promo = usePromotedPosts(({ promos }) => promos[id])
  const now = useNow(DAY, promo?.until ?? null)
  return promo ? isPromoLive(promo, now) : !!promoted
}

function PromotedPill() {
  const t = useT()
  return (
    <span className="tiny inline-flex min-h-5.5 items-center gap-1 rounded-full bg-gold-bright px-2 font-bold text-on-gold inset-shadow-lit">
      <Rocket aria-hidden="true" size={12} strokeWidth={2.4} className="mirror" />
      {t('promote.badge')}
    </span>
  )
}

function AuthorLine({ author, seal }: { author: Person; seal: boolean }) {
  const aura = kindOf(author.style?.aura)
  return (
    <span className="flex min-w-0 items-center gap-1.5">
      <span className="relative size-6 shrink-0 rounded-full ring-[1.5px] ring-white">
        <Photo tiny src={author.photos[0]} fallback={author.fallback} className="rounded-full" />
        {aura && <AuraRing kind={aura} width={1.5} />}
      </span>
      <PersonName person={author} seal={seal} className="small font-bold" />
    </span>
  )
}

function Numbers({ post, size }: { post: Post; size: PostSize }) {
  const { views } = post
  const liked = usePostActions((actions) => isLikedNow(actions, post))
  const likes = usePostActions((actions) => likesNow(actions, post))
  const comments = useCommentCount(post)
  return (
    <span className={cn('flex items-center whitespace-nowrap', size === 'tall' ? 'gap-1.5' : 'gap-2.5')}>
      {size !== 'small' && views > 0 && (
        <Figure value={views}>
          <Eye size={13} />
        </Figure>
      )}
      <Figure value={likes}>
        <Heart size={13} fill={liked ? 'currentColor' : 'none'} className={liked ? 'text-love-2' : undefined} />
      </Figure>
      {(size === 'hero' || size === 'wide') && (
        <Figure value={comments}>
          <MessageCircle size={13} />
        </Figure>
      )}
    </span>
  )
}

function Figure({ value, children }: { value: number; children: ReactNode }) {
  const count = useCount()
  return (
    <span className="inline-flex items-center gap-1">
      {children}
      {count(value)}
    </span>
  )
}
