import { Eye, Heart } from 'lucide-react'
import { useCount } from '#/core/i18n/hooks'
import { cn } from '#/ui/kit/cn'
import { BlurImage } from '#/ui/kit/pictures/BlurImage'
import { useUploadOf } from './compose/uploadJobsStore'
import { ArchivedBadge, ClipLength, PendingBadge, PromotedBadge, TopMarks, UploadBadge } from './PostMarks'
import type { Post, PostFrame } from './post'
import { isLikedNow, likesNow, usePostActions, viewsNow } from './postActions'

interface Pictured extends Pick<PostFrame, 'src' | 'srcset' | 'blur' | 'duration'> {
  kind?: Post['kind']
  art: string
  author: { fallback: string }
}

interface PictureProps {
  post: Pictured
  /** The displayed width, if the picture exists in several sizes. By default, a tile in three columns. */
  sizes?: string
  /** `clip`: shows the length of a video on the picture. */
  marks?: 'clip'
  alt?: string
  className?: string
}
interface TileProps extends Omit<PictureProps, 'post' | 'marks'> {
  post: Post
  /** `likes` adds the number of likes. `own` is for the owner, and adds the post's state and views. */
  marks: 'likes' | 'own'
}

/** The picture that represents a post. It fills its box. */
export function PostPicture({ post, sizes = '33vw', marks, alt, className }: PictureProps | TileProps) {
  const { src, srcset, blur, art, kind, duration, author } = post
  const isVideo = kind === 'video' || duration !== undefined
  return (
    <span className={cn('soft:relative soft:block soft:size-full overflow-hidden', !isVideo && '[&_img]:object-[50%_20%]', className)}>
      <BlurImage src={src} srcSet={srcset} sizes={sizes} blur={blur} art={art} fallback={author.fallback} alt={alt} />
      {marks === 'own' && <OwnVeil post={post as Post} />}
      {marks && (
        <TopMarks>
          {marks === 'own' && <OwnMark post={post as Post} />}
          {isVideo && <ClipLength seconds={duration} className="ms-auto" />}
        </TopMarks>
      )}
      {marks === 'likes' && <Figures post={post as Post} />}
    </span>
  )
}

/** Darkens a post that nobody else can see. Once it is on the server, its likes and views are shown. */
function OwnVeil({ post }: { post: Post }) {
  const upload = useUploadOf(post.id)
  return (
    <>
      {(post.archived || upload) && <span className="absolute inset-0 bg-black/55" />}
      {!upload && <Figures post={post} withViews />}
    </>
  )
}

/** The state of an own post. */
function OwnMark({ post: { id, archived, pending } }: { post: Post }) {
  const upload = useUploadOf(id)
  if (upload) return <UploadBadge state={upload} />
  if (archived) return <ArchivedBadge />
  return pending ? <PendingBadge /> : <PromotedBadge postId={id} />
}

function Figures({ post, withViews = false }: { post: Post; withViews?: boolean }) {
  const count = useCount()
  const liked = usePostActions((actions) => isLikedNow(actions, post))
  const likes = usePostActions((actions) => likesNow(actions, post))
  const views = usePostActions((actions) => viewsNow(actions, post))
  return (
    <span className="tiny absolute inset-x-0 bottom-0 flex flex-wrap items-center gap-x-2 bg-linear-to-t from-black/75 to-transparent px-2 pt-5 pb-1.5 font-medium text-white">
      <span className="inline-flex items-center gap-0.5">
        <Heart aria-hidden="true" size={11} fill={liked || withViews ? 'currentColor' : 'none'} className={cn(liked && 'text-love-2')} />
        {count(likes)}
      </span>
      {withViews && views > 0 && (
        <span className="inline-flex items-center gap-0.5">
          <Eye aria-hidden="true" size={11} />
          {count(views)}
        </span>
      )}
    </span>
  )
}
