import { useEffect, useRef, useState } from 'react'
import { useLocation } from 'react-router'
import { useReturnOrReconnect } from '#/core/net/connection/useReturnOrReconnect'
import { useLoad } from '#/core/net/reading/useLoad'
import { isBlocked } from '#/people/blocked'
import { recallPostList, rememberPostList, setPostListIndex, takePostList } from '../feed/openPost'
import { relatedPosts } from '../feed/relatedPosts'
import { renewPost } from '../loadPost'
import type { Post } from '../post'
import { cachedPost, currentPostId, useCachedPosts } from '../postRecords'
import { isVisible, useUnwanted } from '../visiblePosts'

/** The next page is requested this many posts before the end of the list. */
const AHEAD = 5

/**
 * The current state of the list from which a post was opened, and the user's position in it. A post that was opened on its own is followed
 * by related posts.
 */
export function usePostList(id: number) {
  const { key, pathname } = useLocation()
  // The page keeps the history key with which it was opened, even if its address changes.
  const [place] = useState(() => ({ key, pathname, known: recallPostList(key) ?? takePostList(id) }))
  // A known post shows at once. If a notification or a link led here, it may be outdated, so it is reloaded.
  const [ids, setIds] = useState<readonly number[]>(place.known?.ids ?? (cachedPost(id) ? [id] : []))
  const first = place.known?.ids[place.known.index] ?? id
  /** Why there is no post: it doesn't exist, or the server can't be reached. */
  const [missing, setMissing] = useState<'gone' | 'lost' | null>(null)
  /** The post was opened on its own and has been found. */
  const [isAlone, setAlone] = useState(false)
  const [isInList] = useState(() => !!place.known && !!cachedPost(first))
  const everyUnwanted = useUnwanted()
  // A muted person's posts open from their profile, and continue with the others there.
  const [mutedAuthor] = useState(() => everyUnwanted.muted.find((muted) => muted === cachedPost(first)?.author.id))
  const unwanted = { ...everyUnwanted, muted: everyUnwanted.muted.filter((muted) => muted !== mutedAuthor) }
  // The opened post also shows if it is hidden elsewhere. Archived posts are the user's own, opened from their list of all posts.
  const isFirst = (post: Post) => post.id === currentPostId(first)
  const isShown = (post: Post) =>
    isFirst(post) ? !unwanted.blocked.includes(post.author.id) : isVisible({ ...post, archived: undefined }, unwanted)
  const posts = useCachedPosts(ids).filter(isShown)

  const loadRelated = async () => {
    const shown = recallPostList(place.key)?.ids ?? [id]
    return [...shown, ...(await relatedPosts(shown))]
  }
  const loadMore = place.known?.loadMore ?? (isAlone ? loadRelated : undefined)

  // biome-ignore lint/correctness/useExhaustiveDependencies: the post of a page never changes
  useEffect(() => {
    if (place.known && cachedPost(first)) return rememberPostList(place.key, place.known)
    if (missing) return
    let isCancelled = false
    void (async () => {
      const post = await renewPost(id).catch(() => undefined)
      if (isCancelled) return
      if (!post || isBlocked(post.author.id)) {
        setIds([])
        return setMissing(post === undefined ? 'lost' : 'gone')
      }
      setIds([id])
      rememberPostList(place.key, { ids: [id], index: 0, loadMore: loadRelated })
      setAlone(true)
    })()
    return () => {
      isCancelled = true
    }
  }, [missing])

  /** The request for the next page, while it is on its way. */
  const reading = useRef<Promise<readonly number[]>>(null)
  async function loadMorePosts(index: number): Promise<void> {
    if (!loadMore || reading.current || index < ids.length - AHEAD) return
    reading.current = loadMore()
    const grown = await reading.current
    reading.current = null
    const all = [...new Set([...ids, ...grown])]
    if (all.length === ids.length) return
    setIds(all)
    rememberPostList(place.key, { ...place.known, ids: all, index: recallPostList(place.key)?.index ?? index, loadMore })
  }
  // The next page may have failed at the last post, where the user can only wait. One that is on its way may still fail on the old connection.
  useReturnOrReconnect(!!loadMore, async () => {
    await reading.current
    await loadMorePosts(recallPostList(place.key)?.index ?? 0)
  })
  useLoad(isAlone && (() => loadMorePosts(0)), [])

  return {
    posts,
    /** Once it was found, a post only disappears because the user no longer wants to see it, or its author has deleted it. */
    isFound: isInList || isAlone,
    missing,
    retry: () => setMissing(null),
    start: Math.max(0, posts.findIndex(isFirst)),
    /** Called when the user gets to a post. */
    handleReached: (post: Post) => {
      const index = ids.findIndex((listed) => currentPostId(listed) === post.id)
      if (index < 0) return
      setPostListIndex(place.key, index)
      // A page that a notification has opened removes `?c=1` from its address, and returns with the new key. While it closes, the key is
      // already that of the next page.
      const list = recallPostList(place.key)
      if (list && pathname === place.pathname) rememberPostList(key, list)
      place.known?.onReached?.(post.id)
      void loadMorePosts(index)
    },
  }
}
