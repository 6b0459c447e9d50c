import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { useLoad } from '#/core/net/reading/useLoad'
import { apiRequest, hasFields } from '#/core/net/request/apiClient'
import { isRefusal } from '#/core/net/request/apiErrors'
import { dedupe } from '#/core/net/request/dedupe'
import { requestTimeOf } from '#/core/net/request/responseAge'
import { isSampleId } from '#/core/net/request/sampleIds'
import { perUserMemory } from '#/core/storage/persistedStore'
import { fieldsOf } from '#/lib/readFields'
import { MINUTE } from '#/lib/time'
import { sendEndedBlocks } from '#/people/blocksStore'
import { isOnServer } from './isOnServer'
import { loadSamplePosts } from './loadSamplePosts'
import { type ApiPost, type Post, toPosts } from './post'
import { cachedPost, cachePosts, dropPost, useCachedPost } from './postRecords'

/** When the server last answered a request for a single post, by the post's id. */
const answeredAt = perUserMemory(() => new Map<number, number>())

const loadPost = dedupe(async (id: number) => {
  await sendEndedBlocks()
  const response = await apiRequest(`/posts/${id}`, { reads: ['posts'] }).catch((error) => {
    if (isRefusal(error)) answeredAt().set(id, serverNow())
    if (isRefusal(error) && error.status === 404) dropPost(id)
    throw error
  })
  const { data } = fieldsOf(response)
  if (!hasFields(data)) throw new Error('the response contains no post')
  const post = data as unknown as ApiPost
  // Otherwise, a waiting vote would seem to be for another poll.
  if (post.vote && !post.vote.options?.length) throw new Error('the response contains a poll without options')
  cachePosts(toPosts([post]), requestTimeOf(response))
  answeredAt().set(id, serverNow())
})
/** Always loads the post again. Throws without a response, and if it doesn't exist for this user. */
export const reloadPost = loadPost.runAgain

/**
 * Loads a post that isn't known yet, with one request for all callers. Null: it doesn't exist for this user. Throws without a response, and
 * the next call tries again.
 */
export async function findPost(id: number): Promise<Post | null> {
  if (isSampleId(id)) await loadSamplePosts()
  else if (!cachedPost(id) && id > 0)
    await loadPost(id).catch((error) => {
      if (!isRefusal(error)) throw error
    })
  return cachedPost(id) ?? null
}

/** Like `findPost`, but always loads the post again, for users who follow a notification. Without a response it returns the known post. */
export async function renewPost(id: number): Promise<Post | null> {
  if (!isOnServer(id)) return findPost(id)
  try {
    await loadPost(id)
  } catch (error) {
    if (isRefusal(error)) return null
    if (!cachedPost(id)) throw error
  }
  return cachedPost(id) ?? null
}

/** Called when the user learns of a like or a comment. Loads the post again if this phone already has it. */
export async function renewKnownPost(id: number): Promise<void> {
  if (isOnServer(id) && cachedPost(id)) await reloadPost(id)
}

/** The post for a small picture. Undefined while it loads, and if there is none. */
export function usePost(id: number | null | undefined): Post | undefined {
  useLoad(id && (() => findPost(id)), [id])
  return useCachedPost(id)
}

/** A post isn't loaded again within this time. A conversation can show thirty, and each anew whenever the user scrolls to it. */
const CURRENT_MS = 10 * MINUTE
const isCurrent = (id: number) => elapsedSince(answeredAt().get(id) ?? 0) < CURRENT_MS

/** A post of which a message has an older copy. It is loaded again, because its author may have changed or deleted it. */
export function useCurrentPost(id: number | null | undefined): Post | undefined {
  useLoad(id && (() => isCurrent(id) || renewPost(id)), [id])
  return useCachedPost(id)
}
