import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { onVisit } from '#/core/net/visit'
import { forgetWithOwner } from '#/lib/keptStore'
import type { Post } from './post'

interface PostRecords {
  byId: Readonly<Record<number, Post>>
  /** Under which number the server keeps what was uploaded from here, by the number that it had before. */
  arrived: Readonly<Record<number, number>>
  /** What was deleted here. An answer that was under way by then may still have it. */
  gone: ReadonlySet<number>
  /** How things stood when a record was told, by `performance.now()`: what was asked before then knows less. */
  asOf: Readonly<Record<number, number>>
}

/** Every post that has come, once, as the server last told it. Lists hold numbers, so that a change shows wherever the post stands. */
export const usePostRecords = create<PostRecords>()(() => ({ byId: {}, arrived: {}, gone: new Set(), asOf: {} }))
forgetWithOwner(usePostRecords)

const isSample = ({ top }: Post) => top.length > 0

// The server has posts of its own under the numbers of the samples.
onVisit(() =>
  usePostRecords.setState(({ byId }) => ({
    byId: Object.fromEntries(Object.values(byId).flatMap((post) => (isSample(post) ? [] : [[post.id, post]]))),
  })),
)

/**
 * Takes posts in, and gives their numbers for a list. They are as they stand now, or as they stood when somebody `asked` for them: an
 * answer that was long on its way doesn't take back what has been changed or read since.
 */
export function keepPosts(given: readonly Post[], asked = performance.now()): number[] {
  const { gone, asOf } = usePostRecords.getState()
  const posts = given.filter(({ id }) => !gone.has(id))
  const news = posts.filter(({ id }) => asked >= (asOf[id] ?? 0))
  if (news.length)
    usePostRecords.setState(({ byId }) => ({
      byId: { ...byId, ...Object.fromEntries(news.map((post) => [post.id, post])) },
      asOf: { ...asOf, ...Object.fromEntries(news.map(({ id }) => [id, asked])) },
    }))
  return posts.map(({ id }) => id)
}

/** It is gone: no list finds it any more. */
export const dropPost = (id: number): void =>
  usePostRecords.setState(({ byId: { [id]: _, ...others }, gone }) => ({ byId: others, gone: id > 0 ? new Set(gone).add(id) : gone }))

/** A post of this phone has got its number from the server: whoever knows the old one finds it all the same. */
export function noteArrival(id: number, post: Post): void {
  keepPosts([post])
  usePostRecords.setState(({ byId: { [id]: _, ...others }, arrived }) => ({ byId: others, arrived: { ...arrived, [id]: post.id } }))
}

/** A post may have arrived while its page still knows it by the number of this phone. */
export const numberNow = (id: number): number => usePostRecords.getState().arrived[id] ?? id

const find = ({ byId, arrived }: PostRecords, id: number): Post | undefined => byId[arrived[id] ?? id]
/** A list may know one by both of its numbers. */
const findAll = (records: PostRecords, ids: readonly number[]): Post[] => [...new Set(ids.flatMap((id) => find(records, id) ?? []))]

export const postNow = (id: number): Post | undefined => find(usePostRecords.getState(), id)
/** The posts of a list as they are now, without those that are gone. */
export const postsNow = (ids: readonly number[]): Post[] => findAll(usePostRecords.getState(), ids)

export const usePostNow = (id: number | null | undefined): Post | undefined =>
  usePostRecords((records) => (id ? find(records, id) : undefined))
export const usePostsNow = (ids: readonly number[]): readonly Post[] => usePostRecords(useShallow((records) => findAll(records, ids)))
