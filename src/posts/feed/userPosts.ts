import { create } from 'zustand'
import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { useLoad } from '#/core/net/reading/useLoad'
import { dedupe } from '#/core/net/request/dedupe'
import { isSampleId } from '#/core/net/request/sampleIds'
import { resetPerUser } from '#/core/storage/persistedStore'
import { orElse } from '#/lib/rethrowBug'
import { MINUTE } from '#/lib/time'
import { sendEndedBlocks } from '#/people/blocksStore'
import { fetchPostsPage, NO_POSTS, type PostsPage } from '../fetchPostsPage'
import { loadSamplePosts } from '../loadSamplePosts'
import type { Post } from '../post'
import { useCachedPosts } from '../postRecords'
import { isVisible, useUnwanted } from '../visiblePosts'

const NONE: readonly number[] = []

/** A person's posts are read again after this time. */
const FRESH_MS = MINUTE

interface PostsOf extends PostsPage {
  at: number
}
const useLoaded = create<{ byUser: Readonly<Record<number, PostsOf>> }>()(() => ({ byUser: {} }))
resetPerUser(useLoaded)

const storeUserPosts = (id: number, posts: PostsPage) =>
  useLoaded.setState(({ byUser }) => ({ byUser: { ...byUser, [id]: { ...posts, at: serverNow() } } }))
const fetchUserPosts = (id: number, cursor: string | null) => fetchPostsPage(`/users/${id}/posts?limit=12`, cursor)

const loadUserPosts = dedupe(async (id: number) => {
  const known = useLoaded.getState().byUser[id]
  if (known && elapsedSince(known.at) < FRESH_MS) return
  if (isSampleId(id)) {
    const { demoPostsByAuthor } = await loadSamplePosts()
    storeUserPosts(id, { ids: demoPostsByAuthor(id).map((post) => post.id), cursor: null })
    return
  }
  await sendEndedBlocks()
  storeUserPosts(id, await fetchUserPosts(id, null))
})

/** Loads a person's next posts, and returns the ids of all that are loaded. Never fails. */
export async function loadMoreUserPosts(id: number): Promise<readonly number[]> {
  const { ids, cursor } = useLoaded.getState().byUser[id] ?? NO_POSTS
  if (!cursor) return ids
  const page = await fetchUserPosts(id, cursor).catch(orElse(null))
  if (!page) return ids
  const all = [...new Set([...ids, ...page.ids])]
  storeUserPosts(id, { ids: all, cursor: page.cursor })
  return all
}

/** A person's latest posts, even if the user has muted them: on their own profile, it would look as if they had none. Empty while they load. */
export function useUserPosts(id: number | null): readonly Post[] {
  const ids = useLoaded(({ byUser }) => (id === null ? undefined : byUser[id]?.ids))
  useLoad(id !== null && (() => loadUserPosts(id)), [id])
  const unwanted = { ...useUnwanted(), muted: NONE }
  return useCachedPosts(ids ?? NONE).filter((post) => isVisible(post, unwanted))
}
