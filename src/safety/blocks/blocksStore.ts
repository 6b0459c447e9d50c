import { create } from 'zustand'
import { kept } from '#/lib/keptStore'
import { listOf } from '#/lib/readFields'

/** A block, or its end, of which the server hasn't heard. */
export interface BlockNews {
  id: number
  blocked: boolean
}

interface ServerLists {
  block: readonly number[]
  mute: readonly number[]
}

interface BlocksState {
  ids: number[]
  muted: number[]
  /** No longer muted here, though the server may still name them: it doesn't hear of mutes. */
  unmuted: number[]
  /** The latest word about each person, in order. */
  unsent: BlockNews[]
  block: (id: number) => void
  unblock: (id: number) => void
  mute: (id: number) => void
  unmute: (id: number) => void
  /** Adds what the server knows, and removes nothing. */
  absorb: (lists: ServerLists) => void
  /** Takes the server's list of blocked people as it is. What it hasn't heard yet stays. */
  replace: (blocked: readonly number[]) => void
}

const joined = (ids: readonly number[], more: readonly number[]) => [...new Set([...ids, ...more])]
const without = (ids: readonly number[], id: number) => ids.filter((other) => other !== id)

function withUnsent(ids: readonly number[], unsent: readonly BlockNews[]): number[] {
  const isEnded = (id: number) => unsent.some((news) => news.id === id && !news.blocked)
  return joined(
    ids.filter((id) => !isEnded(id)),
    unsent.filter(({ blocked }) => blocked).map(({ id }) => id),
  )
}

/** The people whom the person doesn't want to see. Screens change it by `blockUser` and its like, which also tell the server. */
export const useBlocksStore = create<BlocksState>()(
  kept(
    (set) => {
      const tell = (id: number, blocked: boolean) =>
        set(({ ids, unsent }) => ({
          ids: blocked ? joined(ids, [id]) : without(ids, id),
          unsent: [...unsent.filter((news) => news.id !== id), { id, blocked }],
        }))
      return {
        ids: [],
        muted: [],
        unmuted: [],
        unsent: [],
        block: (id) => tell(id, true),
        unblock: (id) => tell(id, false),
        mute: (id) => set(({ muted, unmuted }) => ({ muted: joined(muted, [id]), unmuted: without(unmuted, id) })),
        unmute: (id) => set(({ muted, unmuted }) => ({ muted: without(muted, id), unmuted: joined(unmuted, [id]) })),
        absorb: ({ block, mute }) =>
          set(({ ids, muted, unmuted, unsent }) => ({
            ids: withUnsent(joined(ids, block), unsent),
            muted: joined(
              muted,
              mute.filter((id) => !unmuted.includes(id)),
            ),
          })),
        replace: (blocked) => set(({ unsent }) => ({ ids: withUnsent(blocked, unsent) })),
      }
    },
    {
      name: 'kv.blocks',
      read: ({ ids, muted, unmuted, unsent }) => ({
        ids: listOf<number>(ids, 'number') ?? [],
        muted: listOf<number>(muted, 'number') ?? [],
        unmuted: listOf<number>(unmuted, 'number') ?? [],
        unsent: listOf<BlockNews>(unsent, 'object') ?? [],
      }),
    },
  ),
)

export const isBlockedOrMuted = (ids: readonly number[], muted: readonly number[], id: number): boolean =>
  ids.includes(id) || muted.includes(id)
