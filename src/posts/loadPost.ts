import { useEffect } from 'react'
import { apiRequest } from '#/core/net/apiClient'
import { sharedRead } from '#/core/net/sharedRead'
import { hasSession } from '#/core/net/tokens'
import { fieldsOf } from '#/lib/readFields'
import { loadSamplePosts } from './loadSamplePosts'
import { type ApiPost, type Post, toPosts } from './post'
import { keepPosts, postNow, usePostNow } from './postRecords'

/** The post as the server sends it; null for whatever reason it doesn't come. */
export async function fetchPost(id: number): Promise<ApiPost | null> {
  try {
    const { data } = fieldsOf(await apiRequest(`/posts/${id}`))
    return data === fieldsOf(data) ? (data as unknown as ApiPost) : null
  } catch {
    return null
  }
}

const read = sharedRead(async (id: number) => {
  const asked = performance.now()
  keepPosts(toPosts([await fetchPost(id)]), asked)
})

/** Asks once, however many wait for it. What didn't come is asked for again. */
export async function loadPost(id: number): Promise<Post | null> {
  if (!hasSession()) await loadSamplePosts()
  else if (!postNow(id) && id > 0) await read(id)
  return postNow(id) ?? null
}

/** The post of a small picture. Nothing while it is on its way, and when there is none. */
export function usePost(id: number | null | undefined): Post | undefined {
  useEffect(() => {
    if (id && hasSession()) void loadPost(id)
  }, [id])
  return usePostNow(id)
}
