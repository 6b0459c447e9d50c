import { Eye, Heart, Play } from 'lucide-react'
import { useNum } from '#/ui/i18n/hooks'
import { Photo } from '#/ui/identity/Photo'
import { cn } from '#/ui/kit/cn'
import { useUploadOf } from './compose/uploadJobsStore'
import { ArchivedBadge, PendingBadge, PromotedBadge, UploadBadge } from './PostMarks'
import type { Post } from './post'

/** An own post as its small tiles show it: how it stands with it, and how often it was liked and seen. */
export function OwnPostPicture({ post: { id, src, art, author, kind, archived, pending, likes, views } }: { post: Post }) {
  const num = useNum()
  const upload = useUploadOf(id)
  return (
    <>
      <Photo src={src} art={art} fallback={author.fallback} className={cn((archived || upload) && 'opacity-45')} />
      {kind === 'video' && (
        <span className="absolute end-1.5 top-1.5 grid size-5 place-items-center rounded-full bg-black/55">
          <Play aria-hidden="true" size={10} fill="currentColor" />
        </span>
      )}
      {upload ? <UploadBadge state={upload} /> : archived ? <ArchivedBadge /> : pending ? <PendingBadge /> : <PromotedBadge postId={id} />}
      {!upload && (
        <span className="tiny absolute inset-x-0 bottom-0 flex items-center gap-2 bg-linear-to-t from-black/75 to-transparent px-2 pt-5 pb-1.5 font-medium">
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
      )}
    </>
  )
}
