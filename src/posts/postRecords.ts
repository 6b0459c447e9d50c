import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { isSampleId } from '#/core/net/sampleIds'
import { onSessionChange } from '#/core/session/sessionChange'
import { resetPerUser } from '#/core/storage/persistedStore'
import { forgetActivity } from '#/people/activityLog'
import type { Post } from './post'
import { syncPromoteFromPost } from './promoteStore'

interface PostRecords {
  byId: Readonly<Record<number, Post>>
  /** The server's ids of posts uploaded from this phone, by the ids that they had before. */
  arrived: Readonly<Record<number, number>>
  /** Posts that were deleted, or that the server no longer shows to this user. A response that was already on its way may still contain them. */
  gone: ReadonlySet<number>
  /** When each record was requested, by `performance.now()`. Responses to earlier requests don't replace it. */
  asOf: Readonly<Record<number, number>>
}

/** Every loaded post, once, as the server last sent it. Lists contain ids, so a change shows wherever the post appears. */
export const usePostRecords = create<PostRecords>()(() => ({ byId: {}, arrived: {}, gone: new Set(), asOf: {} }))
resetPerUser(usePostRecords)

// With an account, there are real posts instead of the samples.
onSessionChange(() =>
  usePostRecords.setState(({ byId }) => ({
    byId: Object.fromEntries(Object.entries(byId).filter(([id]) => !isSampleId(id))),
  })),
)

/** The server makes the still of a new clip later. Until then, the one from this phone stays. */
const withStill = (post: Post, known: Post | undefined): Post =>
  post.src === post.video && known?.video === post.video ? { ...post, src: known.src } : post

/**
 * Stores posts and returns their ids for a list. `requestedAt` is the time of the request: a slow response doesn't overwrite what has been
 * changed or loaded since.
 */
export function cachePosts(given: readonly Post[], requestedAt?: number): number[] {
  const { gone, asOf } = usePostRecords.getState()
  const timestamp = requestedAt ?? performance.now()
  // The server may have a post after all, for example because its author has taken it out of the archive.
  const returned = new Set(given.flatMap(({ id }) => (gone.has(id) && requestedAt !== undefined && timestamp > asOf[id]! ? id : [])))
  const posts = given.filter(({ id }) => !gone.has(id) || returned.has(id))
  const updates = posts.filter(({ id }) => timestamp >= (asOf[id] ?? 0))
  for (const { id, promotedUntil } of updates) syncPromoteFromPost({ id, promoted_until: promotedUntil }, timestamp)
  if (updates.length)
    usePostRecords.setState(({ byId }) => ({
      byId: { ...byId, ...Object.fromEntries(updates.map((post) => [post.id, withStill(post, byId[post.id])])) },
      gone: returned.size ? new Set([...gone].filter((id) => !returned.has(id))) : gone,
      asOf: { ...asOf, ...Object.fromEntries(updates.map(({ id }) => [id, timestamp])) },
    }))
  return posts.map(({ id }) => id)
}

/** Removes a deleted post from all lists, and from the activity log, which has its caption. */
export function dropPost(id: number): void {
  forgetActivity(`/post/${id}`)
  usePostRecords.setState(({ byId: { [id]: _, ...others }, gone, asOf }) =>
    id > 0 ? { byId: others, gone: new Set(gone).add(id), asOf: { ...asOf, [id]: performance.now() } } : { byId: others },
  )
}

/** Replaces a post of this phone with the server's version. It can still be found by its old id. */
export function replaceUploadedPost(id: number, post: Post): void {
  cachePosts([post])
  usePostRecords.setState(({ byId: { [id]: _, ...others }, arrived }) => ({ byId: others, arrived: { ...arrived, [id]: post.id } }))
}

/** Returns the current id of a post. It may have been uploaded while its page still uses the id of this phone. */
export const currentPostId = (id: number): number => usePostRecords.getState().arrived[id] ?? id

const find = ({ byId, arrived }: PostRecords, id: number): Post | undefined => byId[arrived[id] ?? id]
/** A list may contain a post under both of its ids. */
const findAll = (records: PostRecords, ids: readonly number[]): Post[] => [...new Set(ids.flatMap((id) => find(records, id) ?? []))]

export const cachedPost = (id: number): Post | undefined => find(usePostRecords.getState(), id)
/** The current posts of a list, without deleted ones. */
export const cachedPosts = (ids: readonly number[]): Post[] => findAll(usePostRecords.getState(), ids)

export const useCachedPost = (id: number | null | undefined): Post | undefined =>
  usePostRecords((records) => (id ? find(records, id) : undefined))
export const useCachedPosts = (ids: readonly number[]): readonly Post[] => usePostRecords(useShallow((records) => findAll(records, ids)))
