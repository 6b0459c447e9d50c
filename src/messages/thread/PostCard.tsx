import { ChartColumn, ChevronRight } from 'lucide-react'
import { useDir, useT } from '#/core/i18n/hooks'
import { langAndDir } from '#/core/text/langAndDir'
import type { ChatMessage, SharedPost } from '#/messages/records'
import { useIsBlocked } from '#/people/blocked'
import { useCurrentPost } from '#/posts/loadPost'
import { PostPicture } from '#/posts/PostPicture'
import { toSharedPost } from '#/posts/page/sharing'
import { usePostRecords } from '#/posts/postRecords'
import { Avatar } from '#/ui/identity/Avatar'
import { useThreadTools } from './threadTools'

/** A shared post, below the sender's own text. Until the post has loaded, it is shown as it was when the message was written. */
export function PostCard({ message, post: sent }: { message: ChatMessage; post: SharedPost }) {
  const t = useT()
  const { social } = useThreadTools()
  const isBlocked = useIsBlocked()
  // The server refuses the posts of blocked people. After the block, this one would seem deleted.
  const current = useCurrentPost(social && !isBlocked(sent.author.id) ? sent.id : null)
  const post = current ? toSharedPost(current) : sent
  const { author } = post
  const isDeleted = usePostRecords(({ gone }) => gone.has(post.id))
  const [words, caption] = [message.text, post.caption]
  const dir = useDir()
  const said = words && (
    <span {...langAndDir(words)} className="block pb-2">
      {words}
    </span>
  )
  if (isDeleted || isBlocked(author.id))
    return (
      <>
        {said}
        <i className="small text-(--quiet)">{t('chat.post.gone')}</i>
      </>
    )
  return (
    <span dir={dir} className="block w-45 whitespace-normal">
      {said}
      <span className="relative -mx-1.5 block aspect-4/5 overflow-hidden rounded-[14px]">
        <PostPicture post={post} marks="clip" alt={caption || t('chat.post.label')} />
        {post.asks && (
          <span className="tiny absolute start-2 bottom-2 flex items-center gap-1 rounded-full bg-brand px-2 py-0.5 font-bold text-on-brand">
            <ChartColumn size={12} />
            {t('chat.post.asks')}
          </span>
        )}
      </span>
      {caption && (
        <span {...langAndDir(caption)} className="small mt-2 line-clamp-2">
          {caption}
        </span>
      )}
      <span className="small mt-1.5 flex items-center gap-2 pb-1 font-bold">
        <Avatar src={author.photo} fallback={author.fallback} size="xs" />
        <span {...langAndDir(author.name)} className="min-w-0 truncate">
          {author.name}
        </span>
        {social && <ChevronRight size={16} className="mirror ms-auto shrink-0 opacity-70" />}
      </span>
    </span>
  )
}
