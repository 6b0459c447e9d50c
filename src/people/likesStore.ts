import { create } from 'zustand'
import { deedKind } from '#/core/net/deeds'
import { amongSamples } from '#/core/net/withoutAccount'
import { kept } from '#/lib/keptStore'
import { numberOf, optionalList, textOf } from '#/lib/readFields'
import { unpass } from './passesStore'

/** A like, or its end. */
interface LikeNews {
  id: number
  liked: boolean
  source?: string
}

/** A like that the server refuses is taken back; its end holds in any case. */
const likes = deedKind<LikeNews>('like', {
  about: ({ id }) => id,
  call: ({ id, liked, source }) =>
    liked ? { path: `/users/${id}/like`, json: { source } } : { method: 'DELETE', path: `/users/${id}/like` },
  refused: ({ id, liked }) => {
    if (!liked) return
    useLikesStore.setState(({ ids }) => ({ ids: ids.filter((other) => other !== id) }))
    for (const listener of refusals) listener(id)
  },
})

/** What the server hasn't heard yet. */
export const unheardLikes = (): LikeNews[] => likes.waiting().map(({ data }) => data)

const tell = (news: LikeNews) => amongSamples() || likes.tell(news)

interface LikesState {
  ids: number[]
  /** Who was passed before is no longer. False when the person was liked already: then there is nothing to celebrate. */
  like: (id: number, source?: string) => boolean
  unlike: (id: number) => void
  reset: () => void
}

/** The people whom the person likes. The server hears of it as soon as it can. */
export const useLikesStore = create<LikesState>()(
  kept(
    (set, get) => ({
      ids: [],
      like: (id, source = 'around') => {
        const isNew = !get().ids.includes(id)
        if (isNew) {
          set(({ ids }) => ({ ids: [...ids, id] }))
          tell({ id, liked: true, source })
        }
        void unpass(id)
        return isNew
      },
      unlike: (id) => {
        set(({ ids }) => ({ ids: ids.filter((other) => other !== id) }))
        tell({ id, liked: false })
      },
      reset: () => set({ ids: [] }),
    }),
    {
      name: 'kv.likes',
      whose: 'account',
      version: 2,
      // What hadn't been told stood here once.
      migrate: ({ ids, unsent }) => {
        for (const { id, liked, source } of optionalList<LikeNews>(unsent, 'object'))
          if (numberOf(id) !== null) void likes.tell({ id, liked: liked === true, source: textOf(source) ?? undefined })
        return { ids: ids as number[] }
      },
      read: ({ ids }) => ({ ids: optionalList<number>(ids, 'number') }),
    },
  ),
)

type Refused = (id: number) => void
const refusals = new Set<Refused>()
/** Hears of likes that the server didn't take. Gives what ends it. */
export function onLikeRefused(listener: Refused): () => void {
  refusals.add(listener)
  return () => refusals.delete(listener)
}

export const useIsLiked = (id: number | null): boolean => useLikesStore(({ ids }) => id !== null && ids.includes(id))
