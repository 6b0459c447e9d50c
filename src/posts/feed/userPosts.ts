import { create } from 'zustand'
import { elapsedSince, serverNow } from '#/core/net/serverClock'
import { sharedRead } from '#/core/net/sharedRead'
import { useHasSession } from '#/core/net/tokens'
import { useLoad } from '#/core/net/useLoad'
import { hasOnlySamples } from '#/core/net/withoutAccount'
import { resetPerUser } from '#/lib/persistedStore'
import { isSampleId } from '#/lib/sampleIds'
import { MINUTE } from '#/lib/time'
import { loadSamplePosts } from '../loadSamplePosts'
import type { Post } from '../post'
import { usePostsNow } from '../postRecords'
import { readPostsPage } from '../readPostsPage'
import { useVisible } from '../visiblePosts'

const NONE: readonly number[] = []

/** A person's posts are read again after this time. */
const FRESH_MS = MINUTE

interface PostsOf {
  ids: readonly number[]
  at: number
}
const useLoaded = create<{ byUser: Readonly<Record<number, PostsOf>> }>()(() => ({ byUser: {} }))
resetPerUser(useLoaded)

const keep = (id: number, ids: readonly number[]) =>
  useLoaded.setState(({ byUser }) => ({ byUser: { ...byUser, [id]: { ids, at: serverNow() } } }))

/** Call this when a person has a new post. Their list is loaded again when it is next needed. */
export function forgetUserPosts(id: number): void {
  useLoaded.setState(({ byUser: { [id]: _, ...others } }) => ({ byUser: others }))
}

const load = sharedRead(async (id: number) => {
  const known = useLoaded.getState().byUser[id]
  if (known && elapsedSince(known.at) < FRESH_MS) return
  if (isSampleId(id)) {
    const { demoPostsByAuthor } = await loadSamplePosts()
    keep(
      id,
      demoPostsByAuthor(id).map((post) => post.id),
    )
  } else if (!hasOnlySamples()) keep(id, (await readPostsPage(`/users/${id}/posts?limit=12`)).ids)
})

/** A person's latest posts. Empty while they load. */
export function useUserPosts(id: number | null): readonly Post[] {
  const signedIn = useHasSession()
  const ids = useLoaded(({ byUser }) => (id === null ? undefined : byUser[id]?.ids))
  useLoad(id !== null && (() => load(id)), [id, signedIn])
  return useVisible(usePostsNow(ids ?? NONE))
}
