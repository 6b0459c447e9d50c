import { useEffect } from 'react'
import { apiRequest, isRefusal } from '#/core/net/apiClient'
import { sharedRead } from '#/core/net/sharedRead'
import { amongSamples } from '#/core/net/withoutAccount'
import { fieldsOf } from '#/lib/readFields'
import { isOnServer } from './isOnServer'
import { loadSamplePosts } from './loadSamplePosts'
import { type ApiPost, type Post, toPosts } from './post'
import { keepPosts, postNow, usePostNow } from './postRecords'

async function ask(id: number): Promise<ApiPost> {
  const { data } = fieldsOf(await apiRequest(`/posts/${id}`))
  if (data !== fieldsOf(data)) throw new Error('a post was asked for, and none came')
  return data as unknown as ApiPost
}

/** The post as the server sends it; null for whatever reason it doesn't come. */
export const fetchPost = (id: number): Promise<ApiPost | null> => ask(id).catch(() => null)

const read = sharedRead(async (id: number) => {
  const asked = performance.now()
  keepPosts(toPosts([await ask(id)]), asked)
})

/** Asks once, however many wait for it. Null: there is none, for this person. Without an answer it throws, and is asked for again. */
export async function findPost(id: number): Promise<Post | null> {
  if (amongSamples()) await loadSamplePosts()
  else if (!postNow(id) && id > 0)
    await read(id).catch((error) => {
      if (!isRefusal(error)) throw error
    })
  return postNow(id) ?? null
}

/** The same, asked again: for who was led to a post by news of it. Without an answer what is known holds. */
export async function renewPost(id: number): Promise<Post | null> {
  if (!isOnServer(id)) return findPost(id)
  try {
    await read(id)
  } catch (error) {
    if (isRefusal(error)) return null
    if (!postNow(id)) throw error
  }
  return postNow(id) ?? null
}

/** The same as `findPost`, and null without an answer too. */
export const loadPost = (id: number): Promise<Post | null> => findPost(id).catch(() => null)

/** The post of a small picture. Nothing while it is on its way, and when there is none. */
export function usePost(id: number | null | undefined): Post | undefined {
  useEffect(() => {
    if (id && !amongSamples()) void loadPost(id)
  }, [id])
  return usePostNow(id)
}
