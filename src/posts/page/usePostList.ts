import { useEffect, useState } from 'react'
import { useLocation } from 'react-router'
import { recallPostList, rememberPostList, setPostListIndex, takePostList } from '../feed/openPost'
import { relatedPosts } from '../feed/relatedPosts'
import { loadPost } from '../loadPost'
import { useLocalPosts } from '../localPosts'
import type { Post } from '../post'

/** A post that is only on this phone, or the server's. */
const findPost = (id: number): Promise<Post | null> =>
  id < 0 ? Promise.resolve(useLocalPosts.getState().posts.find((post) => post.id === id) ?? null) : loadPost(id)

/** The list in which a post was opened, and where one was in it; for a post that was opened by itself, others like it. */
export function usePostList(id: number, onMissing: () => void) {
  const { key } = useLocation()
  // The page keeps the place in the history that it was opened at, while its address may change.
  const [place] = useState(() => ({ key, known: recallPostList(key) ?? takePostList(id) }))
  const [posts, setPosts] = useState<readonly Post[]>(place.known?.list ?? [])
  const start = place.known?.index ?? 0

  // biome-ignore lint/correctness/useExhaustiveDependencies: each page has one post to find
  useEffect(() => {
    if (place.known) return rememberPostList(place.key, place.known.list, place.known.index)
    let left = false
    void (async () => {
      const post = await findPost(id)
      if (left) return
      if (!post) return onMissing()
      setPosts([post])
      rememberPostList(place.key, [post], 0)
      const more = await relatedPosts(id).catch(() => [])
      if (left || !more.length) return
      setPosts((now) => (now.length === 1 ? [...now, ...more] : now))
      rememberPostList(place.key, [post, ...more], 0)
    })()
    return () => {
      left = true
    }
  }, [])

  return {
    posts,
    start,
    remember: (index: number) => setPostListIndex(place.key, index),
    /** A post has changed: the list shows it as it is now. */
    replace: (post: Post) => setPosts((now) => now.map((one) => (one.id === post.id ? post : one))),
  }
}
