import type { Bilingual } from '#/core/i18n/locale'
import type { Person } from '#/people/person'
import type { Post, PostFrame } from '../post'
import type { PostChanges } from './editPost'
import type { MediaItem } from './mediaItem'
import { filledOptions, NO_POLL, openPoll, POLL_MIN_OPTIONS, type PollDraft } from './poll'
import { checkOf, type PostFrameInput, toFrame } from './postInput'
import type { Verdicts } from './useScreening'

export const MAX_EDIT_FRAMES = 6

/** A picture of a post that is being edited. */
export interface EditFrame {
  key: string
  /** The server's id; null for a new picture. */
  server: number | null
  cover: string
  art?: string
  video?: string
  /** Only for a new picture. */
  media?: MediaItem
}

/** The form of a post that is being edited. */
export interface Editing {
  caption: string
  tags: Person[]
  place?: Bilingual
  /** The server's id of a newly chosen city; null if the user has removed the place. */
  cityId?: number | null
  comments: boolean
  poll: PollDraft
  frames: EditFrame[]
}

/** Empty if the server hasn't sent the ids of the pictures. */
export function serverFramesOf({ mediaIds = [], media, src, video }: Post): EditFrame[] {
  const frames: readonly PostFrame[] = media ?? [{ src, video }]
  return mediaIds.map((id, k) => ({
    key: `srv:${id}`,
    server: id,
    cover: frames[k]?.src || src,
    art: frames[k]?.art,
    video: frames[k]?.video,
  }))
}

export const votesOf = ({ vote }: Post): number => (vote?.options ?? []).reduce((sum, { votes }) => sum + votes, 0)

function pollOf(post: Post): PollDraft {
  if (!post.vote) return NO_POLL
  const poll = { question: post.vote.ask, options: post.vote.options.map(({ label }) => label) }
  // Its options can't be changed after the first vote.
  return votesOf(post) ? { on: true, ...poll } : openPoll(poll)
}

export const beginEditing = (post: Post): Editing => ({
  caption: post.caption,
  tags: post.tags ?? [],
  place: post.place,
  comments: post.allowComments,
  poll: pollOf(post),
  frames: serverFramesOf(post),
})

const sameList = (a: readonly unknown[], b: readonly unknown[]) => a.length === b.length && a.every((entry, k) => entry === b[k])
const sortedIds = (people: readonly Person[]) => people.map(({ id }) => id).sort((a, b) => a - b)

function pollChanges(post: Post, poll: PollDraft): Pick<PostChanges, 'vote' | 'voteQuestion'> {
  const before = post.vote?.options.map(({ label }) => label) ?? []
  const options = poll.on ? filledOptions(poll) : []
  const changed = votesOf(post) === 0 && !sameList(options, before)
  if (changed && options.length < POLL_MIN_OPTIONS) return { vote: [] }
  const question = poll.question.trim()
  return {
    ...(poll.on && question !== (post.vote?.ask ?? '').trim() && { voteQuestion: question }),
    ...(changed && { vote: options }),
  }
}

/** Converts the new pictures for publishing. Rejects if one can't be cropped or trimmed as shown. */
export async function newFrames({ frames }: Editing, verdicts: Verdicts): Promise<Pick<PostChanges, 'add' | 'addAt'>> {
  const add: PostFrameInput[] = []
  for (const { media } of frames) if (media) add.push(await toFrame(media, frames.length === 1, checkOf(verdicts[media.id])))
  return { add, addAt: frames.flatMap(({ media }, k) => (media ? k : [])) }
}

/** The changes to a post, except for new pictures. */
export function changesOf(post: Post, { caption, tags, cityId, comments, poll, frames }: Editing): PostChanges {
  const changes: PostChanges = {}
  if (caption.trim() !== post.caption.trim()) changes.caption = caption.trim()
  if (comments !== post.allowComments) changes.allowComments = comments
  if (cityId !== undefined) changes.cityId = cityId
  if (!sameList(sortedIds(tags), sortedIds(post.tags ?? []))) changes.mentions = tags.map(({ id }) => id)
  if (post.mediaIds?.length) {
    const keep = frames.flatMap(({ server }) => server ?? [])
    if (frames.some(({ media }) => media) || !sameList(keep, post.mediaIds)) changes.keep = keep
  }
  return { ...changes, ...pollChanges(post, poll) }
}
