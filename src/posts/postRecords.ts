import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { isSampleId } from '#/core/net/request/sampleIds'
import { onSessionChange } from '#/core/session/sessionChange'
import { perUserMemory, resetPerUser } from '#/core/storage/persistedStore'
import { isSameFile, withoutSignature } from '#/lib/fileAddress'
import { forgetActivity } from '#/people/activityLog'
import type { Post, PostFrame } from './post'
import { syncPromoteFromPost } from './promoteStore'

interface PostRecords {
  byId: Readonly<Record<number, Post>>
  /** When the latest ones were requested, as `performance.now()`. */
  requestedAt: number
  /** The server's ids of posts uploaded from this phone, by the ids that they had before. */
  arrived: Readonly<Record<number, number>>
  /** Posts that were deleted, or that the server no longer shows to this user. */
  gone: ReadonlySet<number>
}

/** Every loaded post, once, as the server last sent it. Lists contain ids, so a change shows wherever the post appears. */
export const usePostRecords = create<PostRecords>()(() => ({ byId: {}, requestedAt: 0, arrived: {}, gone: new Set() }))
resetPerUser(usePostRecords)

// With an account, there are real posts instead of the samples.
onSessionChange(() =>
  usePostRecords.setState(({ byId }) => ({
    byId: Object.fromEntries(Object.entries(byId).filter(([id]) => !isSampleId(id))),
  })),
)

const memory = perUserMemory(() => ({
  /** This phone's own pictures of the files that were published from it, by the files' addresses. */
  pictures: new Map<string, string>(),
}))
const fileOf = ({ video, src }: PostFrame) => withoutSignature(video ?? src)

/** Keeps the pictures of a post published from this phone, to show them while the server's can't be loaded. */
export function keepOwnPictures(post: Post, local: Post): void {
  const own = local.media ?? [local]
  // Posts without a file would all show this picture.
  for (const [k, frame] of (post.media ?? [post]).entries()) if (own[k] && fileOf(frame)) memory().pictures.set(fileOf(frame), own[k].src)
}

function withOwnPictures(post: Post): Post {
  const artOf = (frame: PostFrame) => memory().pictures.get(fileOf(frame)) ?? frame.art ?? post.art
  return { ...post, art: artOf(post), media: post.media?.map((frame) => ({ ...frame, art: artOf(frame) })) }
}

/** The server makes the still of a new clip later. Until then, the one from this phone stays. */
const keepLocalStill = (post: Post, known: Post | undefined): Post =>
  known && post.src === post.video && isSameFile(known.video, post.video) ? { ...post, src: known.src } : post

function storePosts(posts: readonly Post[], requestedAt = Number.NEGATIVE_INFINITY): void {
  for (const { id, promotedUntil } of posts) syncPromoteFromPost({ id, promoted_until: promotedUntil })
  usePostRecords.setState(({ byId }) => ({
    requestedAt,
    byId: { ...byId, ...Object.fromEntries(posts.map((post) => [post.id, withOwnPictures(keepLocalStill(post, byId[post.id]))])) },
  }))
}

/** Stores posts that the server has sent, and returns their ids for a list. `requestedAt`: see `requestTimeOf`. */
export function cachePosts(posts: readonly Post[], requestedAt: number): number[] {
  const { gone } = usePostRecords.getState()
  // The server may have a post after all, for example because its author has taken it out of the archive.
  const returned = posts.flatMap(({ id }) => (gone.has(id) ? id : []))
  if (returned.length) usePostRecords.setState({ gone: new Set([...gone].filter((id) => !returned.includes(id))) })
  if (posts.length) storePosts(posts, requestedAt)
  return posts.map(({ id }) => id)
}

/** Stores a post that the user has published or changed. */
export function cacheOwnPost(post: Post): void {
  // It may have been deleted meanwhile.
  if (usePostRecords.getState().gone.has(post.id)) return
  storePosts([post])
}

/** Removes a deleted post from all lists, and from the activity log, which has its caption. */
export function dropPost(id: number): void {
  forgetActivity(`/post/${id}`)
  usePostRecords.setState(({ byId: { [id]: _, ...others }, gone }) => ({ byId: others, gone: id > 0 ? new Set(gone).add(id) : gone }))
}

/** Replaces a post of this phone with the server's version. It can still be found by its old id. */
export function replaceUploadedPost(id: number, post: Post): void {
  cacheOwnPost(post)
  usePostRecords.setState(({ byId: { [id]: _, ...others }, arrived }) => ({ byId: others, arrived: { ...arrived, [id]: post.id } }))
}

/** Returns the current id of a post. It may have been uploaded while its page still uses the id of this phone. */
export const currentPostId = (id: number): number => usePostRecords.getState().arrived[id] ?? id

const findRecord = ({ byId, arrived }: PostRecords, id: number): Post | undefined => byId[arrived[id] ?? id]
/** A list may contain a post under both of its ids. */
const findRecords = (records: PostRecords, ids: readonly number[]): Post[] => [
  ...new Set(ids.flatMap((id) => findRecord(records, id) ?? [])),
]

export const cachedPost = (id: number): Post | undefined => findRecord(usePostRecords.getState(), id)
/** The current posts of a list, without deleted ones. */
export const cachedPosts = (ids: readonly number[]): Post[] => findRecords(usePostRecords.getState(), ids)

export const useCachedPost = (id: number | null | undefined): Post | undefined =>
  usePostRecords((records) => (id ? findRecord(records, id) : undefined))
export const useCachedPosts = (ids: readonly number[]): readonly Post[] =>
  usePostRecords(useShallow((records) => findRecords(records, ids)))
