import type { Bilingual } from '#/core/i18n/locale'
import type { TextKey } from '#/core/i18n/translate'
import type { Seal } from '#/core/rules/seal'
import type { StyleLook } from '#/core/rules/styleCatalogue'
import { withPlainBreaks } from '#/core/text/lineBreaks'
import { listOf, optionalList, textOf } from '#/lib/readFields'
import { type ApiUser, type Person, parsePerson, toPerson } from '#/people/person'
import { scene } from '#/ui/kit/pictures/scene'

/** The played part of a frame, in seconds, and its visible section. Only posts made on this phone have them. */
export interface FrameTrim {
  start: number
  end: number
}
export interface FrameCrop {
  zoom: number
  x: number
  y: number
  /** Which part of the picture is in the frame if its shape differs: from 0 for the left or top edge to 1. By default, the middle. */
  left?: number
  top?: number
}

/** One picture or video of a post. */
export interface PostFrame {
  /** The photo, or the poster of a video. */
  src: string
  srcset?: string
  video?: string
  /** In seconds. */
  duration?: number
  /** BlurHash. */
  blur?: string
  w?: number
  h?: number
  trim?: FrameTrim
  /** The video is published without its sound. Until then, the original plays, which must be muted. */
  silent?: boolean
  crop?: FrameCrop
  /** Shown while the picture loads, and if it can't be loaded. */
  art?: string
}

export interface PostVote {
  ask: string
  options: { label: string; votes: number }[]
  /** The index of the viewer's choice. */
  mine?: number | null
  closesAt?: number | null
}

interface CommentFace {
  username: string
  photo: string
  fallback: string
  style?: StyleLook
  gold: boolean
  body: string
  /** How long ago it was written, in milliseconds. */
  ago: number
  likes: number
}
export type TopReply = CommentFace
/** A comment that shows below its post before the comments are opened. */
export interface TopComment extends CommentFace {
  name: string
  seal?: Seal
  photoVerified: boolean
  ownerLiked: boolean
  replies: TopReply[]
}

export interface Liker {
  id: number
  name: string
  avatar?: string | null
}

/** A post as all screens use it. The inherited fields are those of its first frame. */
export interface Post extends PostFrame {
  /** Negative while the post exists only on this phone. */
  id: number
  kind: 'video' | 'photo'
  art: string
  caption: string
  author: Person
  views: number
  likes: number
  comments: number
  shares: number
  promoted?: true
  promotedUntil?: number
  /** The server doesn't show it to other users yet. */
  pending?: true
  archived?: true
  liked: boolean
  likerFaces?: Liker[]
  top: TopComment[]
  /** All frames, if there are several. */
  media?: PostFrame[]
  mediaIds?: number[]
  allowComments: boolean
  editedAt?: number
  vote?: PostVote
  place?: Bilingual
  placeId?: number | null
  /** The people tagged in it. */
  tags?: Person[]
  hashtags?: string[]
  sound?: { id: string; offset: number }
}

/** A section of the explore feed. `'ad'` marks the place of an advertisement. */
export interface ExploreBlock {
  key: string
  title: TextKey
  /** Shown with `{n}`, the number of new posts. */
  hint?: TextKey
  fresh: number
  posts: readonly (Post | 'ad')[]
}

interface ApiMedia {
  id: number | string
  kind: string
  src: string
  poster?: string | null
  srcset?: string | null
  duration_ms?: number | null
  blur?: string | null
  w?: number | null
  h?: number | null
}

/** A post as the server sends it. Any field but the id and the author may be missing. */
export interface ApiPost {
  id: number
  kind?: string
  media?: ApiMedia[] | null
  caption?: string | null
  author: ApiUser
  counts?: { views?: number; likes?: number; comments?: number; shares?: number } | null
  promoted?: boolean
  promoted_until?: number | null
  state?: string
  viewer?: { liked?: boolean } | null
  likers?: Liker[] | null
  allow_comments?: boolean
  edited_at?: number | null
  vote?: {
    question: string | null
    options: string[]
    counts?: number[] | null
    mine?: number | null
    closes_at?: number | null
  } | null
  /** Null: the post has no place. Missing: the author's city is shown. */
  place?: { id: number; name: Bilingual } | null
  mentions?: ApiUser[] | null
  tags?: string[] | null
}

function toFrame({ kind, src, poster, srcset, duration_ms, blur, w, h }: ApiMedia): PostFrame {
  const isVideo = kind === 'video'
  return {
    src: (isVideo && poster) || src || '',
    srcset: (!isVideo && srcset) || undefined,
    video: (isVideo && src) || undefined,
    duration: duration_ms ? Math.round(duration_ms / 1000) : undefined,
    blur: blur || undefined,
    w: w || undefined,
    h: h || undefined,
  }
}

function toVote(vote: ApiPost['vote'], caption: string): PostVote | undefined {
  const options = listOf<string>(vote?.options, 'string')
  if (!vote || !options?.length) return undefined
  return {
    ask: textOf(vote.question) ?? caption,
    options: options.map((label, k) => ({ label, votes: vote.counts?.[k] ?? 0 })),
    mine: vote.mine,
    closesAt: vote.closes_at,
  }
}

/** Converts a post from the server to the app's format. */
export function normalizePost(post: ApiPost): Post {
  const { id, author, counts, state, vote, place } = post
  const media = optionalList<ApiMedia>(post.media, 'object')
  const frames = media.map(toFrame)
  const cover = frames[0] ?? { src: '' }
  const isVideo = post.kind === 'video' || !!cover.video
  const caption = withPlainBreaks(post.caption ?? '')
  const people = optionalList(post.mentions, parsePerson)
  const tags = listOf<string>(post.tags, 'string')
  const mediaIds = media.map((entry) => Number(entry.id)).filter(Number.isFinite)
  return {
    ...cover,
    id,
    kind: isVideo ? 'video' : 'photo',
    duration: isVideo ? cover.duration : undefined,
    art: scene(id),
    caption,
    author: toPerson(author),
    views: counts?.views ?? 0,
    likes: counts?.likes ?? 0,
    comments: counts?.comments ?? 0,
    shares: counts?.shares ?? 0,
    promoted: post.promoted === true || undefined,
    promotedUntil: post.promoted_until ?? undefined,
    pending: state === 'pending' || state === 'hidden' || undefined,
    archived: state === 'archived' || undefined,
    liked: post.viewer?.liked === true,
    likerFaces: listOf<Liker>(post.likers, 'object') ?? undefined,
    top: [],
    media: frames.length > 1 ? frames : undefined,
    mediaIds,
    allowComments: post.allow_comments !== false,
    editedAt: post.edited_at ?? undefined,
    vote: toVote(vote, caption),
    place: place === undefined ? author.city?.name : place?.name,
    placeId: place?.id ?? null,
    tags: people.length ? people : undefined,
    hashtags: tags?.length ? tags : undefined,
  }
}

const isPost = (entry: ApiPost | null) => typeof entry?.id === 'number' && typeof entry.author?.id === 'number'

/** Converts a list from the server. Invalid entries are skipped. */
export const toPosts = (list: unknown): Post[] => optionalList<ApiPost>(list, 'object').filter(isPost).map(normalizePost)
