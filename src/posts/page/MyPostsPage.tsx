import { Eye, Heart, Play, Plus } from 'lucide-react'
import { useEffect, useRef } from 'react'
import { useNavigate } from 'react-router'
import { useCounts } from '#/account/countsStore'
import { haptic } from '#/core/device/haptics'
import { useCount, useNum, usePick, useT } from '#/ui/i18n/hooks'
import { Photo } from '#/ui/identity/Photo'
import { Card } from '#/ui/kit/Card'
import { cn } from '#/ui/kit/cn'
import { InfiniteSentinel } from '#/ui/kit/InfiniteSentinel'
import { Screen } from '#/ui/kit/Screen'
import { Skeleton } from '#/ui/kit/Skeleton'
import { StatRow } from '#/ui/kit/StatRow'
import { openPostInList } from '../feed/openPost'
import { loadMoreMyPosts, loadMyPosts, useLocalPosts } from '../localPosts'
import { useMyPosts } from '../ownPosts'
import { ArchivedBadge, PendingBadge, PromotedBadge } from '../PostMarks'
import type { Post } from '../post'

const TILE = 'relative aspect-square overflow-hidden rounded-2xl transition-transform active:scale-97'
const MOST_BONES = 8

/** All of the person's own posts, and what they have brought. */
export function MyPostsPage() {
  const t = useT()
  const num = useNum()
  const count = useCount()
  const navigate = useNavigate()
  const scroller = useRef<HTMLDivElement>(null)
  const posts = useMyPosts()
  const loading = useLocalPosts((own) => own.loading)
  const cursor = useLocalPosts((own) => own.cursor)
  const counted = useCounts().posts
  useEffect(() => void loadMyPosts(), [])
  const unread = useLocalPosts((own) => own.at === null && !own.failed)
  /** How many are on their way while none is there. */
  const coming = unread && !posts.length ? Math.min(counted, MOST_BONES) : 0
  const sum = (figure: 'likes' | 'views') => (coming ? '…' : count(posts.reduce((total, post) => total + post[figure], 0)))

  return (
    <Screen
      ref={scroller}
      title={t('me.posts')}
      action={<span className="small px-2 text-ink-muted">{t('me.posts.count', { n: num(Math.max(posts.length, counted)) })}</span>}
    >
      <Card className="py-4">
        <StatRow
          stats={[
            { label: t('me.stat.likes'), value: sum('likes'), icon: <Heart size={14} />, tone: 'love' },
            { label: t('me.posts.views'), value: sum('views'), icon: <Eye size={14} /> },
          ]}
        />
      </Card>
      <div className="grid grid-cols-3 gap-2">
        <button
          type="button"
          className={`${TILE} small flex flex-col items-center justify-center gap-1.5 border-[1.5px] border-line-strong border-dashed text-ink-muted`}
          onClick={() => {
            haptic('select')
            navigate('/post/new')
          }}
        >
          <Plus aria-hidden="true" size={24} className="text-brand" />
          {t('me.posts.new')}
        </button>
        {Array.from({ length: coming }, (_, k) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: one is like the other
          <Skeleton key={k} className="aspect-square rounded-2xl" />
        ))}
        {posts.map((post, k) => (
          <OwnTile key={post.id} post={post} onOpen={() => openPostInList(navigate, posts, k)} />
        ))}
      </div>
      {cursor && <InfiniteSentinel root={scroller} loading={loading} onMore={loadMoreMyPosts} />}
    </Screen>
  )
}

function OwnTile({ post, onOpen }: { post: Post; onOpen: () => void }) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const { id, src, art, author, kind, archived, pending, likes, views } = post
  return (
    <button
      type="button"
      aria-label={`${t('me.posts.open')} ${pick(post.caption)}`.trim()}
      className={`${TILE} text-white`}
      onClick={() => {
        haptic('light')
        onOpen()
      }}
    >
      <Photo src={src} art={art} fallback={author.fallback} className={cn(archived && 'opacity-45')} />
      {kind === 'video' && (
        <span className="absolute end-1.5 top-1.5 grid size-5 place-items-center rounded-full bg-black/55">
          <Play aria-hidden="true" size={10} fill="currentColor" />
        </span>
      )}
      {archived ? <ArchivedBadge /> : pending ? <PendingBadge /> : <PromotedBadge postId={id} />}
      <span className="tiny absolute inset-x-0 bottom-0 flex items-center gap-2.5 bg-linear-to-t from-black/75 to-transparent px-2 pt-6 pb-1.5 font-medium">
        <span className="inline-flex items-center gap-0.5">
          <Heart aria-hidden="true" size={11} fill="currentColor" />
          {num(likes)}
        </span>
        {views > 0 && (
          <span className="inline-flex items-center gap-0.5">
            <Eye aria-hidden="true" size={11} />
            {num(views)}
          </span>
        )}
      </span>
    </button>
  )
}
