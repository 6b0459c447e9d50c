import type { NavigateFunction } from 'react-router'
import type { Post } from '../post'

/** A list that contains a post, so that the post's page can continue with the others. */
interface PostPlace {
  ids: readonly number[]
  index: number
  /** Loads more posts, if the list can grow, and returns the ids of the whole list. */
  loadMore?: () => Promise<readonly number[]>
  /** Called when the user swipes to another post. */
  onReached?: (id: number) => void
}

const TAKEN_WITHIN_MS = 5000
const MAX_KEPT = 6

let opened: { id: number; at: number; place: PostPlace } | null = null

export const openPost = (navigate: NavigateFunction, id: number): void => void navigate(`/post/${id}`)

/** Opens a post whose page continues with the others of the list. */
export function openPostInList(
  navigate: NavigateFunction,
  list: readonly Post[],
  index: number,
  loadMore?: PostPlace['loadMore'],
  onReached?: PostPlace['onReached'],
): void {
  const post = list[index]
  if (!post) return
  opened = { id: post.id, at: performance.now(), place: { ids: list.map(({ id }) => id), index, loadMore, onReached } }
  navigate(`/post/${post.id}`)
}

/** The list from which a post has just been opened. */
export const takePostList = (id: number): PostPlace | null =>
  opened?.id === id && performance.now() - opened.at <= TAKEN_WITHIN_MS ? opened.place : null

/** By history key: the list and position of a post's page when the user left it. */
const places = new Map<string, PostPlace>()

export function rememberPostList(key: string, place: PostPlace): void {
  if (!key) return
  places.delete(key)
  places.set(key, place)
  if (places.size > MAX_KEPT) places.delete(places.keys().next().value!)
}

export function setPostListIndex(key: string, index: number): void {
  const place = places.get(key)
  if (place) places.set(key, { ...place, index })
}

export const recallPostList = (key: string): PostPlace | null => places.get(key) ?? null
