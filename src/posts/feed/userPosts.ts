import { useEffect } from 'react'
import { create } from 'zustand'
import { onSessionChange } from '#/core/net/sessionChange'
import { useHasSession } from '#/core/net/tokens'
import { loadSamplePosts } from '../loadSamplePosts'
import type { Post } from '../post'
import { usePostsNow } from '../postRecords'
import { readPostsPage } from '../readPostsPage'
import { useVisible } from '../visiblePosts'

const NONE: readonly number[] = []

const useLoaded = create<{ byUser: Readonly<Record<number, readonly number[]>> }>()(() => ({ byUser: {} }))
// Sample people and real ones may have the same ids.
onSessionChange(() => useLoaded.setState({ byUser: {} }))

const keep = (id: number, posts: readonly number[]) => useLoaded.setState(({ byUser }) => ({ byUser: { ...byUser, [id]: posts } }))

/** Call this when a person has a new post. Their list is loaded again when it is next needed. */
export function forgetUserPosts(id: number): void {
  useLoaded.setState(({ byUser: { [id]: _, ...others } }) => ({ byUser: others }))
}

async function load(id: number, signedIn: boolean): Promise<void> {
  try {
    if (signedIn) keep(id, (await readPostsPage(`/users/${id}/posts?limit=12`)).ids)
    else {
      const { demoPostsByAuthor } = await loadSamplePosts()
      keep(
        id,
        demoPostsByAuthor(id).map((post) => post.id),
      )
    }
  } catch {
    // The next component that needs them tries again.
  }
}

/** A person's latest posts. Empty while they load. */
export function useUserPosts(id: number | null): readonly Post[] {
  const signedIn = useHasSession()
  const ids = useLoaded(({ byUser }) => (id === null ? undefined : byUser[id]))
  const missing = id !== null && !ids
  useEffect(() => {
    if (missing) void load(id, signedIn)
  }, [missing, id, signedIn])
  return useVisible(usePostsNow(ids ?? NONE))
}
