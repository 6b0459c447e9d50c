import { useEffect, useRef, useState } from 'react'
import { useLocation } from 'react-router'
import { recallPostList, rememberPostList, setPostListIndex, takePostList } from '../feed/openPost'
import { relatedPosts } from '../feed/relatedPosts'
import { loadPost } from '../loadPost'
import { useLocalPosts } from '../localPosts'
import type { Post } from '../post'

/** So many posts before its end the list reads on. */
const AHEAD = 5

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
    if (place.known) return rememberPostList(place.key, place.known)
    let left = false
    void (async () => {
      const post = await findPost(id)
      if (left) return
      if (!post) return onMissing()
      setPosts([post])
      rememberPostList(place.key, { list: [post], index: 0 })
      const more = await relatedPosts(id).catch(() => [])
      if (left || !more.length) return
      setPosts((now) => (now.length === 1 ? [...now, ...more] : now))
      rememberPostList(place.key, { list: [post, ...more], index: 0 })
    })()
    return () => {
      left = true
    }
  }, [])

  const reading = useRef(false)
  async function readOn(index: number): Promise<void> {
    const more = place.known?.more
    if (!more || reading.current || index < posts.length - AHEAD) return
    reading.current = true
    const grown = await more()
    reading.current = false
    const known = new Set(posts.map((post) => post.id))
    const fresh = grown.filter((post) => !known.has(post.id))
    if (!fresh.length) return
    setPosts((now) => [...now, ...fresh])
    const at = recallPostList(place.key)?.index ?? index
    rememberPostList(place.key, { list: [...posts, ...fresh], index: at, more })
  }

  return {
    posts,
    start,
    /** The person has come to this page. */
    reach: (index: number) => {
      setPostListIndex(place.key, index)
      void readOn(index)
    },
    /** A post has changed: the list shows it as it is now. */
    replace: (post: Post) => setPosts((now) => now.map((one) => (one.id === post.id ? post : one))),
  }
}
