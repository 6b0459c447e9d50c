import { useEffect, useRef, useState } from 'react'
import { useLocation } from 'react-router'
import { recallPostList, rememberPostList, setPostListIndex, takePostList } from '../feed/openPost'
import { relatedPosts } from '../feed/relatedPosts'
import { renewPost } from '../loadPost'
import type { Post } from '../post'
import { numberNow, postNow, usePostsNow } from '../postRecords'
import { isVisible, useUnwanted } from '../visiblePosts'

/** So many posts before its end the list reads on. */
const AHEAD = 5

/** The list in which a post was opened, as it is now, and where one was in it; for a post that was opened by itself, others like it. */
export function usePostList(id: number) {
  const { key } = useLocation()
  // The page keeps the place in the history that it was opened at, while its address may change.
  const [place] = useState(() => ({ key, known: recallPostList(key) ?? takePostList(id) }))
  // What is known shows at once. It may be old, as news or a link may have led here: it is read again.
  const [ids, setIds] = useState<readonly number[]>(place.known?.ids ?? (postNow(id) ? [id] : []))
  const first = place.known?.ids[place.known.index] ?? id
  /** Of a post that isn't had: there is none, or nobody knows. */
  const [missing, setMissing] = useState<'gone' | 'offline' | null>(null)
  const unwanted = useUnwanted()
  // Whoever opens a post wants to see it. What is archived is the person's own, and was opened from among all of theirs.
  const isFirst = (post: Post) => post.id === numberNow(first)
  const isShown = (post: Post) => isFirst(post) || isVisible({ ...post, archived: undefined }, unwanted)
  const posts = usePostsNow(ids).filter(isShown)

  // biome-ignore lint/correctness/useExhaustiveDependencies: each page has one post to find
  useEffect(() => {
    if (place.known && postNow(first)) return rememberPostList(place.key, place.known)
    if (missing) return
    let left = false
    void (async () => {
      const post = await renewPost(id).catch(() => undefined)
      if (left) return
      if (!post) {
        setIds([])
        return setMissing(post === null ? 'gone' : 'offline')
      }
      setIds([id])
      rememberPostList(place.key, { ids: [id], index: 0 })
      const more = await relatedPosts(id).catch(() => [])
      if (left || !more.length) return
      setIds((now) => (now.length === 1 ? [...now, ...more] : now))
      rememberPostList(place.key, { ids: [id, ...more], index: 0 })
    })()
    return () => {
      left = true
    }
  }, [missing])

  const reading = useRef(false)
  async function readOn(index: number): Promise<void> {
    const more = place.known?.more
    if (!more || reading.current || index < ids.length - AHEAD) return
    reading.current = true
    const grown = await more()
    reading.current = false
    const all = [...new Set([...ids, ...grown])]
    if (all.length === ids.length) return
    setIds(all)
    rememberPostList(place.key, { ids: all, index: recallPostList(place.key)?.index ?? index, more })
  }

  return {
    posts,
    missing,
    retry: () => setMissing(null),
    start: Math.max(0, posts.findIndex(isFirst)),
    /** The person has come to this post. */
    reach: (post: Post) => {
      const index = ids.findIndex((one) => numberNow(one) === post.id)
      if (index < 0) return
      setPostListIndex(place.key, index)
      void readOn(index)
    },
  }
}
