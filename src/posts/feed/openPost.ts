import type { NavigateFunction } from 'react-router'
import { isAtPath } from '#/ui/kit/navigation'
import type { Post } from '../post'

/** A list in which a post stands, so that its page can go on from there. */
interface PostPlace {
  ids: readonly number[]
  index: number
  /** Reads on where the list can grow, and gives it as it is then. */
  more?: () => Promise<readonly number[]>
}

const TAKEN_WITHIN_MS = 5000
const MOST_KEPT = 6

let opened: { id: number; at: number; place: PostPlace } | null = null

export function openPost(navigate: NavigateFunction, id: number): void {
  const path = `/post/${id}`
  if (!isAtPath(path)) navigate(path)
}

/** Opens a post whose page goes on with the others of the list. */
export function openPostInList(navigate: NavigateFunction, list: readonly Post[], index: number, more?: PostPlace['more']): void {
  const post = list[index]
  if (!post || isAtPath(`/post/${post.id}`)) return
  opened = { id: post.id, at: performance.now(), place: { ids: list.map(({ id }) => id), index, more } }
  navigate(`/post/${post.id}`)
}

/** The list that a post has just been opened from. */
export const takePostList = (id: number): PostPlace | null =>
  opened?.id === id && performance.now() - opened.at <= TAKEN_WITHIN_MS ? opened.place : null

/** By the key of a place in the history: where its page stood when it was left. */
const places = new Map<string, PostPlace>()

export function rememberPostList(key: string, place: PostPlace): void {
  if (!key) return
  places.delete(key)
  places.set(key, place)
  if (places.size > MOST_KEPT) places.delete(places.keys().next().value!)
}

export function setPostListIndex(key: string, index: number): void {
  const place = places.get(key)
  if (place) places.set(key, { ...place, index })
}

export const recallPostList = (key: string): PostPlace | null => places.get(key) ?? null
