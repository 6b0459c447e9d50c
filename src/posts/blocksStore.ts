import { create } from 'zustand'
import { kept } from '#/lib/keptStore'

interface BlocksState {
  ids: number[]
  muted: number[]
  block: (id: number) => void
  unblock: (id: number) => void
  mute: (id: number) => void
  unmute: (id: number) => void
  /** Adds what the server knows, and removes nothing. */
  absorb: (lists: { block: readonly number[]; mute: readonly number[] }) => void
}

const joined = (ids: readonly number[], more: readonly number[]) => [...new Set([...ids, ...more])]

/** The people whom the person doesn't want to see, on this phone. The server is told elsewhere. */
export const useBlocksStore = create<BlocksState>()(
  kept(
    (set) => ({
      ids: [],
      muted: [],
      block: (id) => set(({ ids }) => ({ ids: joined(ids, [id]) })),
      unblock: (id) => set(({ ids }) => ({ ids: ids.filter((other) => other !== id) })),
      mute: (id) => set(({ muted }) => ({ muted: joined(muted, [id]) })),
      unmute: (id) => set(({ muted }) => ({ muted: muted.filter((other) => other !== id) })),
      absorb: ({ block, mute }) => set(({ ids, muted }) => ({ ids: joined(ids, block), muted: joined(muted, mute) })),
    }),
    { name: 'kv.blocks' },
  ),
)

export const isBlockedOrMuted = (ids: readonly number[], muted: readonly number[], id: number): boolean =>
  ids.includes(id) || muted.includes(id)
