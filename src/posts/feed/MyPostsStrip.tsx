import { Eye, Heart, Play, Plus } from 'lucide-react'
import { haptic } from '#/core/device/haptics'
import { useNum, usePick, useT } from '#/ui/i18n/hooks'
import { Photo } from '#/ui/identity/Photo'
import { Scroller } from '#/ui/kit/Scroller'
import { PendingBadge, PromotedBadge } from '../PostMarks'
import type { Post } from '../post'

interface MyPostsStripProps {
  posts: readonly Post[]
  onNew: () => unknown
  onOpen: (post: Post) => unknown
}

/** The person's own posts in a row that begins with the way to the next one. */
export function MyPostsStrip({ posts, onNew, onOpen }: MyPostsStripProps) {
  const t = useT()
  return (
    <div className="flex gap-2">
      <button
        type="button"
        className="tiny flex h-28 w-20 shrink-0 flex-col items-center justify-center gap-1.5 rounded-2xl border-[1.5px] border-line-strong border-dashed px-1 text-center text-ink-muted transition-transform active:scale-95"
        onClick={() => {
          haptic('select')
          onNew()
        }}
      >
        <Plus aria-hidden="true" size={22} className="text-brand" />
        {t('me.posts.new')}
      </button>
      <Scroller className="flex min-w-0 flex-1 gap-2">
        {posts.map((post) => (
          <OwnPost key={post.id} post={post} onOpen={onOpen} />
        ))}
      </Scroller>
    </div>
  )
}

function OwnPost({ post, onOpen }: { post: Post; onOpen: MyPostsStripProps['onOpen'] }) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  return (
    <button
      type="button"
      aria-label={pick(post.caption) || t('explore.mine')}
      className="relative h-28 w-24 shrink-0 overflow-hidden rounded-2xl text-white transition-transform active:scale-95"
      onClick={() => {
        haptic('light')
        onOpen(post)
      }}
    >
      <Photo src={post.src} fallback={post.author.fallback} art={post.art} />
      {post.kind === 'video' && (
        <span className="absolute end-1.5 top-1.5 grid size-5 place-items-center rounded-full bg-black/55">
          <Play aria-hidden="true" size={10} fill="currentColor" />
        </span>
      )}
      {post.pending && <PendingBadge />}
      {!post.pending && <PromotedBadge postId={post.id} />}
      <span className="tiny absolute inset-x-0 bottom-0 flex items-center gap-2 bg-linear-to-t from-black/75 to-transparent px-2 pt-5 pb-1.5 font-medium">
        <span className="inline-flex items-center gap-0.5">
          <Heart aria-hidden="true" size={11} fill="currentColor" />
          {num(post.likes)}
        </span>
        {post.views > 0 && (
          <span className="inline-flex items-center gap-0.5">
            <Eye aria-hidden="true" size={11} />
            {num(post.views)}
          </span>
        )}
      </span>
    </button>
  )
}
