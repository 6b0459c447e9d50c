import { ChartColumn, ChevronRight, Play } from 'lucide-react'
import type { ChatMessage, SharedPost } from '#/messages/records'
import { useNum, usePick, useT } from '#/ui/i18n/hooks'
import { Avatar } from '#/ui/identity/Avatar'
import { Photo } from '#/ui/identity/Photo'

/** A post that somebody shares, with their own words above it. */
export function PostCard({ message, post }: { message: ChatMessage; post: SharedPost }) {
  const t = useT()
  const pick = usePick()
  const num = useNum()
  const { author, duration } = post
  const [words, caption] = [pick(message.text), pick(post.caption)]
  return (
    <span className="block w-45 whitespace-normal">
      {words && (
        <span dir="auto" className="block pb-2">
          {words}
        </span>
      )}
      <span className="relative -mx-1.5 block aspect-4/5 overflow-hidden rounded-[14px]">
        <Photo src={post.src || post.art} art={post.art} alt={caption || t('chat.post.label')} />
        {duration !== undefined && (
          <span className="over-photo tiny absolute end-2 bottom-2 flex items-center gap-1 rounded-full px-2 py-0.5 font-bold">
            <Play size={10} fill="currentColor" />
            {num(Math.round(duration))}
          </span>
        )}
        {post.asks && (
          <span className="tiny absolute start-2 bottom-2 flex items-center gap-1 rounded-full bg-brand px-2 py-0.5 font-bold text-on-brand">
            <ChartColumn size={12} />
            {t('chat.post.asks')}
          </span>
        )}
      </span>
      {caption && (
        <span dir="auto" className="small mt-2 line-clamp-2">
          {caption}
        </span>
      )}
      <span className="small mt-1.5 flex items-center gap-2 pb-1 font-bold">
        <Avatar src={author.photo} fallback={author.fallback} size="xs" />
        <span className="min-w-0 flex-1 truncate">{pick(author.name)}</span>
        <ChevronRight size={16} className="mirror shrink-0 opacity-70" />
      </span>
    </span>
  )
}
