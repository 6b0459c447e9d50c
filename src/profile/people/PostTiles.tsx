import { haptic } from '#/core/device/haptics'
import { useNavigate } from '#/lib/useNavigate'
import { openPostInList } from '#/posts/feed/openPost'
import { PostPicture } from '#/posts/PostPicture'
import type { Post } from '#/posts/post'
import { usePick, useT } from '#/ui/i18n/hooks'
import { cn } from '#/ui/kit/cn'

/** Posts as pictures, three in a row. */
export function PostTiles({ posts, className }: { posts: readonly Post[]; className?: string }) {
  const t = useT()
  const pick = usePick()
  const navigate = useNavigate()
  return (
    <div className="grid grid-cols-3 gap-1.5">
      {posts.map((post, k) => (
        <button
          key={post.id}
          type="button"
          aria-label={pick(post.caption) || t('profile.posts')}
          className={cn('overflow-hidden rounded-2xl transition duration-150 ease-kv active:scale-96', className)}
          onClick={() => {
            haptic('select')
            openPostInList(navigate, posts, k)
          }}
        >
          <PostPicture post={post} marks="clip" />
        </button>
      ))}
    </div>
  )
}
