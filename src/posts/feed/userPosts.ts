import { useEffect, useState } from 'react'
import { create } from 'zustand'
import { apiRequest } from '#/core/net/apiClient'
import { useTokenStore } from '#/core/net/tokens'
import { forgetWithOwner } from '#/lib/keptStore'
import type { Post } from '../post'
import { readPostsPage } from './exploreFeed'

const NONE: readonly Post[] = []

const useLoaded = create<{ byUser: Readonly<Record<number, readonly Post[]>> }>()(() => ({ byUser: {} }))
forgetWithOwner(useLoaded)

/** One of somebody's posts has changed: their list is read again when it is next asked for. */
export function forgetUserPosts(id: number): void {
  useLoaded.setState(({ byUser: { [id]: _, ...others } }) => ({ byUser: others }))
}

async function load(id: number): Promise<void> {
  const reply = await apiRequest(`/users/${id}/posts?limit=12`).catch(() => null)
  if (!reply) return
  // The first one is small in a grid.
  const { posts } = readPostsPage(reply, 1)
  useLoaded.setState(({ byUser }) => ({ byUser: { ...byUser, [id]: posts } }))
}

/** Somebody's latest posts: none while they are on their way. */
export function useUserPosts(id: number | null): readonly Post[] {
  const signedIn = useTokenStore(({ has }) => has)
  const loaded = useLoaded(({ byUser }) => (id === null ? undefined : byUser[id]))
  const [samples, setSamples] = useState<{ id: number; posts: readonly Post[] }>()
  const missing = id !== null && signedIn && !loaded
  useEffect(() => {
    if (missing) void load(id)
  }, [missing, id])
  useEffect(() => {
    if (id === null || signedIn) return
    let left = false
    void import('../samplePosts').then(({ demoPostsByAuthor }) => {
      if (!left) setSamples({ id, posts: demoPostsByAuthor(id) })
    })
    return () => {
      left = true
    }
  }, [id, signedIn])
  if (signedIn) return loaded ?? NONE
  return samples && samples.id === id ? samples.posts : NONE
}
