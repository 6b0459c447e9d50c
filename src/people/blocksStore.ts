import { create } from 'zustand'
import { deedKind } from '#/core/net/deeds'
import { kept, onOwnerLeft } from '#/lib/keptStore'
import { optionalList } from '#/lib/readFields'

/** A block or a mute, or its end. */
interface BlockNews {
  id: number
  kind: 'block' | 'mute'
  on: boolean
}

/** One row for both: the server ends them by the same call, and a mute that ended late would let somebody back in. */
export const blockNews = deedKind<BlockNews>('block', {
  about: ({ id }) => id,
  call: ({ id, kind, on }) => (on ? { path: '/blocks', json: { user_id: id, kind } } : { method: 'DELETE', path: `/blocks/${id}` }),
  // With a block the server ends the mute too, also one that was chosen while that was on its way.
  done: ({ id, kind, on }) => {
    if (kind === 'block' && !on && useBlocksStore.getState().muted.includes(id)) void blockNews.tell({ id, kind: 'mute', on: true })
  },
  refused: ({ id, kind, on }) => {
    if (kind === 'mute' && on) useBlocksStore.setState(({ alone }) => ({ alone: joined(alone, [id]) }))
  },
})

interface ServerLists {
  block: readonly number[]
  mute: readonly number[]
}

interface BlocksState {
  ids: number[]
  muted: number[]
  /** No longer muted here, though the server may still name them. */
  unmuted: number[]
  /** Muted on this phone alone: the server wouldn't take it, and so none of its lists ends it. */
  alone: number[]
  block: (id: number) => void
  unblock: (id: number) => void
  mute: (id: number) => void
  unmute: (id: number) => void
  /** Adds whom the server names, and removes nobody. What it hadn't heard when it was `askedAt` stays. */
  absorb: (lists: ServerLists, askedAt?: number) => void
  /** Takes the server's lists as they are, but for the same. */
  replace: (lists: ServerLists, askedAt?: number) => void
}

const joined = (ids: readonly number[], more: readonly number[]) => [...new Set([...ids, ...more])]
const without = (ids: readonly number[], id: number) => ids.filter((other) => other !== id)

/** What the server names as blocked, and what it hasn't heard yet. */
function withNews(ids: readonly number[], askedAt?: number): number[] {
  const news = blockNews.waiting(askedAt).filter(({ data }) => data.kind === 'block')
  return news.reduce((all, { data: { id, on } }) => (on ? joined(all, [id]) : without(all, id)), [...ids])
}

/** The same for the muted. Beside a block, the server knows neither of a mute nor of its end: see `tellMute`. */
function withOwnMutes(
  server: readonly number[],
  { ids, muted, unmuted, alone }: Pick<BlocksState, 'ids' | 'muted' | 'unmuted' | 'alone'>,
  askedAt?: number,
): number[] {
  const untold = new Set([...alone, ...blockNews.waiting(askedAt).map(({ data }) => data.id)])
  const isOwn = (id: number) => untold.has(id) || (ids.includes(id) && [...muted, ...unmuted].includes(id))
  return [...server.filter((id) => !isOwn(id)), ...muted.filter(isOwn)]
}

/** The people whom the person doesn't want to see. The server hears of it as soon as it can; screens go through `blockUser` and its like. */
export const useBlocksStore = create<BlocksState>()(
  kept(
    (set, get) => {
      /** Beside a block, a mute is of no account. It is told when that has ended. */
      const tellMute = (id: number, on: boolean) => {
        const isFree = !get().ids.includes(id) && !blockNews.waiting().some(({ data }) => data.id === id && data.kind === 'block')
        if (isFree) void blockNews.tell({ id, kind: 'mute', on })
      }
      return {
        ids: [],
        muted: [],
        unmuted: [],
        alone: [],
        block: (id) => {
          set(({ ids }) => ({ ids: joined(ids, [id]) }))
          void blockNews.tell({ id, kind: 'block', on: true })
        },
        unblock: (id) => {
          set(({ ids }) => ({ ids: without(ids, id) }))
          void blockNews.tell({ id, kind: 'block', on: false })
        },
        mute: (id) => {
          set(({ muted, unmuted }) => ({ muted: joined(muted, [id]), unmuted: without(unmuted, id) }))
          tellMute(id, true)
        },
        unmute: (id) => {
          set(({ muted, unmuted, alone }) => ({
            muted: without(muted, id),
            unmuted: joined(unmuted, [id]),
            alone: without(alone, id),
          }))
          tellMute(id, false)
        },
        absorb: ({ block, mute }, askedAt) =>
          set((known) => {
            const ids = withNews(joined(known.ids, block), askedAt)
            return { ids, muted: joined(known.muted, withOwnMutes(mute, { ...known, ids }, askedAt)) }
          }),
        replace: ({ block, mute }, askedAt) =>
          set((known) => {
            const ids = withNews(block, askedAt)
            return { ids, muted: withOwnMutes(mute, { ...known, ids }, askedAt) }
          }),
      }
    },
    {
      name: 'kv.blocks',
      whose: 'account',
      version: 1,
      // What hadn't been told stood here once.
      migrate: ({ unsent, ...lists }) => {
        for (const { id, blocked } of optionalList<{ id: unknown; blocked: unknown }>(unsent, 'object'))
          if (typeof id === 'number') void blockNews.tell({ id, kind: 'block', on: blocked === true })
        return lists
      },
      read: ({ ids, muted, unmuted, alone }) => ({
        ids: optionalList<number>(ids, 'number'),
        muted: optionalList<number>(muted, 'number'),
        unmuted: optionalList<number>(unmuted, 'number'),
        alone: optionalList<number>(alone, 'number'),
      }),
    },
  ),
)

// To the server, the fresh account that a guest has got is somebody else, who has blocked nobody.
onOwnerLeft((along) => {
  if (!along.includes('kv.blocks')) return
  useBlocksStore.setState({ unmuted: [], alone: [] })
  const { ids, muted, block, mute } = useBlocksStore.getState()
  ids.forEach(block)
  muted.forEach(mute)
})

export const isBlockedOrMuted = (ids: readonly number[], muted: readonly number[], id: number): boolean =>
  ids.includes(id) || muted.includes(id)
