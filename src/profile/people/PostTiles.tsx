import { useT } from '#/core/i18n/hooks'
import { openPostInList } from '#/posts/feed/openPost'
import { PostPicture } from '#/posts/PostPicture'
import type { Post } from '#/posts/post'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { useNavigate } from '#/ui/navigation/useNavigate'

interface PostTilesProps {
  posts: readonly Post[]
  /** How many of them show. A tap opens the whole list. */
  shown: number
  /** Loads the next posts and returns the ids of the whole list. */
  loadMore: () => Promise<readonly number[]>
  className?: string
}

/** Posts as pictures, three in a row. */
export function PostTiles({ posts, shown, loadMore, className }: PostTilesProps) {
  const t = useT()
  const navigate = useNavigate()
  return (
    <div className="grid grid-cols-3 gap-1.5">
      {posts.slice(0, shown).map((post, k) => (
        <PlainButton
          key={post.id}
          aria-label={post.caption || t('profile.posts')}
          className={cn('overflow-hidden rounded-2xl transition duration-150 ease-kv active:scale-96', className)}
          feel="select"
          onClick={() => openPostInList(navigate, posts, k, loadMore)}
        >
          <PostPicture post={post} marks="clip" />
        </PlainButton>
      ))}
    </div>
  )
}
