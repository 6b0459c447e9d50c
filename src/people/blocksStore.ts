import { create } from 'zustand'
import { apiRequest, hasFields, InvalidResponseError } from '#/core/net/apiClient'
import { isSampleId } from '#/core/net/sampleIds'
import { queuedWrite } from '#/core/net/writeQueue'
import { hasAccount } from '#/core/session/sessionStore'
import { storedIds } from '#/core/session/withoutAccount'
import { onUserLeft, persisted } from '#/core/storage/persistedStore'
import { fieldsOf, listOf, optionalList, readList } from '#/lib/readFields'

/** Starts or ends a block or a mute. */
interface BlockNews {
  id: number
  kind: 'block' | 'mute'
  on: boolean
}

/** The server's lists. Rejects if the response is empty, because nobody would be blocked any more. A single missing list means nobody. */
export async function parseBlocks() {
  const response = fieldsOf(await apiRequest('/me/blocks'))
  if (!hasFields(response)) throw new InvalidResponseError('the blocked people were asked for, and no answer came')
  const { people, blocked = [], muted } = response
  return { people, block: readList<number>(blocked, 'number'), mute: listOf<number>(muted, 'number') ?? undefined }
}

/**
 * Queued writes, one per person for both kinds. The server ends both with the same request, so an unmute that arrives late would also end a
 * block.
 */
export const blockNews = queuedWrite<BlockNews>('block', {
  waitsForRestriction: true,
  dedupeKey: ({ id }) => id,
  // The end of a mute would also end a block that the user has made on another phone since.
  isStillValid: async ({ id, kind, on }) => {
    if (on || kind === 'block') return true
    const { block } = await parseBlocks()
    useBlocksStore.getState().absorb({ block, mute: [] })
    return !block.includes(id)
  },
  call: ({ id, kind, on }) => (on ? { path: '/blocks', json: { user_id: id, kind } } : { method: 'DELETE', path: `/blocks/${id}` }),
  // When a block ends, the server ends the mute too, even one that was chosen while the request was being sent. So the mute is sent again.
  onSuccess: ({ id, kind, on }) => {
    if (kind === 'block' && !on && useBlocksStore.getState().muted.includes(id)) void blockNews.enqueue({ id, kind: 'mute', on: true })
  },
  onRefused: ({ id, kind, on }) => {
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
  /** No longer muted here, although the server's lists may still contain them. */
  unmuted: number[]
  /** Muted only on this phone, because the server has refused it. So the server's lists don't end these mutes. */
  alone: number[]
  block: (id: number) => void
  unblock: (id: number) => void
  mute: (id: number) => void
  unmute: (id: number) => void
  /** Adds the people in the server's lists and removes nobody. Changes that the server didn't know at `requestedAt` are kept. */
  absorb: (lists: ServerLists, requestedAt?: number) => void
  /** Replaces the lists with the server's, but keeps the same changes. */
  replace: (lists: ServerLists, requestedAt?: number) => void
}

const joined = (ids: readonly number[], more: readonly number[]) => [...new Set([...ids, ...more])]
/** With an account, there are no samples any more. */
const real = (ids: readonly number[]) => ids.filter((id) => !isSampleId(id))
const without = (ids: readonly number[], id: number) => ids.filter((other) => other !== id)

/** The people blocked on the server, with changes that it doesn't know yet. */
function withNews(ids: readonly number[], requestedAt?: number): number[] {
  const changes = blockNews.pending(requestedAt).filter(({ data }) => data.kind === 'block')
  return changes.reduce((all, { data: { id, on } }) => (on ? joined(all, [id]) : without(all, id)), [...ids])
}

/** The same for muted people. While a person is blocked, the server isn't told whether they are muted: see `tellMute`. */
function withOwnMutes(
  server: readonly number[],
  { ids, muted, unmuted, alone }: Pick<BlocksState, 'ids' | 'muted' | 'unmuted' | 'alone'>,
  requestedAt?: number,
): number[] {
  const unsent = new Set([...alone, ...blockNews.pending(requestedAt).map(({ data }) => data.id)])
  const isOwn = (id: number) => unsent.has(id) || (ids.includes(id) && [...muted, ...unmuted].includes(id))
  return [...server.filter((id) => !isOwn(id)), ...muted.filter(isOwn)]
}

/** People whom the user doesn't want to see. The server is told as soon as possible. Screens use `blockUser` and similar functions. */
export const useBlocksStore = create<BlocksState>()(
  persisted(
    (set, get) => {
      /** While a person is blocked, a mute has no effect. The server is told of it once the block has ended. */
      const tellMute = (id: number, on: boolean) => {
        const isFree = !get().ids.includes(id) && !blockNews.pending().some(({ data }) => data.id === id && data.kind === 'block')
        if (isFree) void blockNews.enqueue({ id, kind: 'mute', on })
      }
      return {
        ids: [],
        muted: [],
        unmuted: [],
        alone: [],
        block: (id) => {
          set(({ ids }) => ({ ids: joined(ids, [id]) }))
          void blockNews.enqueue({ id, kind: 'block', on: true })
        },
        unblock: (id) => {
          set(({ ids }) => ({ ids: without(ids, id) }))
          void blockNews.enqueue({ id, kind: 'block', on: false })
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
        absorb: ({ block, mute }, requestedAt) =>
          set((known) => {
            const ids = withNews(joined(real(known.ids), block), requestedAt)
            return { ids, muted: joined(real(known.muted), withOwnMutes(mute, { ...known, ids }, requestedAt)) }
          }),
        replace: ({ block, mute }, requestedAt) =>
          set((known) => {
            const ids = withNews(block, requestedAt)
            return { ids, muted: withOwnMutes(mute, { ...known, ids }, requestedAt) }
          }),
      }
    },
    {
      name: 'kv.blocks',
      scope: 'user',
      version: 1,
      // Older versions stored unsent changes here.
      migrate: ({ unsent, ...lists }) => {
        for (const { id, blocked } of optionalList<{ id: unknown; blocked: unknown }>(unsent, 'object'))
          for (const known of storedIds([id])) void blockNews.enqueue({ id: known, kind: 'block', on: blocked === true })
        return lists
      },
      read: ({ ids, muted, unmuted, alone }) => ({
        ids: storedIds(ids),
        muted: storedIds(muted),
        unmuted: storedIds(unmuted),
        alone: storedIds(alone),
      }),
      // Stores the new ids of samples. The list goes along into the first account, where the old ids would be other people's.
      onRehydrate: () => queueMicrotask(() => hasAccount() || useBlocksStore.setState({})),
    },
  ),
)

// For the server, the new account of a guest is a different user, who has blocked nobody. So everything is sent again.
onUserLeft((isSameUser) => {
  if (!isSameUser) return
  useBlocksStore.setState({ unmuted: [], alone: [] })
  const { ids, muted, block, mute } = useBlocksStore.getState()
  ids.forEach(block)
  muted.forEach(mute)
})

export const isBlockedOrMuted = (ids: readonly number[], muted: readonly number[], id: number): boolean =>
  ids.includes(id) || muted.includes(id)
