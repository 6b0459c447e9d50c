import { useEffect } from 'react'
import { create } from 'zustand'
import { apiRequest } from '#/core/net/apiClient'
import { hasSession } from '#/core/net/tokens'
import { forgetWithOwner } from '#/lib/keptStore'
import { fieldsOf } from '#/lib/readFields'
import { type ApiPost, type Post, toPosts } from './post'

/** The posts that were asked for one by one, as this person may see them. */
const useLoadedPosts = create<Record<number, Post>>(() => ({}))
forgetWithOwner(useLoadedPosts)
const loading = new Map<number, Promise<Post | null>>()

/** The post as the server sends it; null for whatever reason it doesn't come. */
export async function fetchPost(id: number): Promise<ApiPost | null> {
  try {
    const { data } = fieldsOf(await apiRequest(`/posts/${id}`))
    return data === fieldsOf(data) ? (data as unknown as ApiPost) : null
  } catch {
    return null
  }
}

/** An own post was changed, or is gone: whoever looks it up again sees that. */
export function updateLoadedPost(id: number, post: Post | null): void {
  const { [id]: known, ...others } = useLoadedPosts.getState()
  if (known) useLoadedPosts.setState(post ? { ...others, [id]: post } : others, true)
}

async function load(id: number): Promise<Post | null> {
  const [post = null] = toPosts([await fetchPost(id)])
  if (post) useLoadedPosts.setState({ [id]: post })
  loading.delete(id)
  return post
}

/** Asks once, however many wait for it. What didn't come is asked for again. */
function loadOnce(id: number): Promise<Post | null> {
  const known = useLoadedPosts.getState()[id]
  if (known) return Promise.resolve(known)
  if (!loading.has(id)) loading.set(id, load(id))
  return loading.get(id)!
}

export async function loadPost(id: number): Promise<Post | null> {
  if (hasSession()) return loadOnce(id)
  return (await import('./samplePosts')).demoPostById(id) ?? null
}

/** The post of a small picture. Nothing while it is on its way, and when there is none. */
export function usePost(id: number | null | undefined): Post | undefined {
  useEffect(() => {
    if (id && hasSession()) void loadOnce(id)
  }, [id])
  return useLoadedPosts((posts) => (id ? posts[id] : undefined))
}
