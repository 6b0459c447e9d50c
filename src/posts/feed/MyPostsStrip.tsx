import { Plus } from 'lucide-react'
import { useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { useUploadText } from '../PostMarks'
import { PostPicture } from '../PostPicture'
import type { Post } from '../post'

interface MyPostsStripProps {
  posts: readonly Post[]
  onNew: () => unknown
  onOpen: (post: Post) => unknown
}

/** The user's own posts in a row, after a button for a new one. */
export function MyPostsStrip({ posts, onNew, onOpen }: MyPostsStripProps) {
  const t = useT()
  return (
    <div className="flex gap-2">
      <PlainButton
        className="tiny flex h-28 w-20 shrink-0 flex-col items-center justify-center gap-1.5 rounded-2xl border-[1.5px] border-line-strong border-dashed px-1 text-center text-ink-muted transition-transform active:scale-95"
        feel="select"
        onClick={onNew}
      >
        <Plus aria-hidden="true" size={22} className="text-brand" />
        {t('me.posts.new')}
      </PlainButton>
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
  const upload = useUploadText(post.id)
  return (
    <PlainButton
      aria-label={[upload, post.caption || t('explore.mine')].filter(Boolean).join(' ')}
      className="relative h-28 w-24 shrink-0 overflow-hidden rounded-2xl transition-transform active:scale-95"
      feel="light"
      onClick={() => onOpen(post)}
    >
      <PostPicture post={post} marks="own" />
    </PlainButton>
  )
}
