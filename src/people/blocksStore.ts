import { create } from 'zustand'
import { apiRequest, hasFields } from '#/core/net/request/apiClient'
import { InvalidResponseError } from '#/core/net/request/apiErrors'
import { requestTimeOf } from '#/core/net/request/responseAge'
import { isSampleId } from '#/core/net/request/sampleIds'
import { queuedWrite } from '#/core/net/writing/writeQueue'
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
export async function fetchBlocks() {
  const response = fieldsOf(await apiRequest('/me/blocks', { reads: ['blocks'] }))
  if (!hasFields(response)) throw new InvalidResponseError('api: no lists of blocked people in the reply')
  const { people, blocked = [], muted } = response
  const [block, mute] = [readList<number>(blocked, 'number'), listOf<number>(muted, 'number') ?? undefined]
  return { people, block, mute, requestedAt: requestTimeOf(response) }
}

/**
 * Queued writes, one per person for both kinds. The server ends both with the same request, so an unmute that arrives late would also end a
 * block.
 */
export const blockNews = queuedWrite<BlockNews>('block', {
  changes: ['blocks', 'followers', 'friends'],
  waitsForRestriction: true,
  dedupeKey: ({ id }) => id,
  // The end of a mute would also end a block that the user has made on another phone since.
  isStillValid: async ({ id, kind, on }) => {
    if (on || kind === 'block') return true
    const { block, requestedAt } = await fetchBlocks()
    useBlocksStore.getState().addLists({ block, mute: [], requestedAt })
    return !block.includes(id)
  },
  call: ({ id, kind, on }) => (on ? { path: '/blocks', json: { user_id: id, kind } } : { method: 'DELETE', path: `/blocks/${id}` }),
  // When a block ends, the server ends the mute too, even one that was chosen while the request was being sent. So the mute is sent again.
  onSuccess: ({ id, kind, on }) => {
    if (kind === 'block' && !on && useBlocksStore.getState().muted.includes(id)) void blockNews.enqueue({ id, kind: 'mute', on: true })
  },
  // It still applies on this phone. Somebody whose account was just deleted may return.
  onRefused: ({ on }) => (on ? 'stays' : undefined),
})

/** For reads of posts, which the server refuses until it knows that a block has ended. They don't wait for the beginning of one. */
export async function sendEndedBlocks(): Promise<void> {
  if (blockNews.pending().some(({ data }) => !data.on)) await blockNews.send()
}

/** For `isStillValid` of writes that the server refuses, or hides from the person, until it knows that a block has ended. */
export async function sendBlocksFirst(): Promise<boolean> {
  await blockNews.send()
  return true
}

interface ServerLists {
  block: readonly number[]
  mute: readonly number[]
  /** See `requestTimeOf`. */
  requestedAt: number
}

interface BlocksState {
  ids: number[]
  muted: number[]
  block: (id: number) => void
  unblock: (id: number) => void
  mute: (id: number) => void
  unmute: (id: number) => void
  /** Adds the people in the server's lists and removes nobody. */
  addLists: (lists: ServerLists) => void
  /** Replaces the lists with the server's, except for what the user has changed. */
  applyLists: (lists: ServerLists) => void
}

const mergeIds = (ids: readonly number[], more: readonly number[]) => [...new Set([...ids, ...more])]
/** With an account, there are no samples any more. */
const withoutSamples = (ids: readonly number[]) => ids.filter((id) => !isSampleId(id))
const withoutId = (ids: readonly number[], id: number) => ids.filter((other) => other !== id)

/** The server's list. For the user's own changes, which it may lack, this phone's list counts. */
const withOwnChanges = (server: readonly number[], here: readonly number[], isChanged: (id: number) => boolean) => [
  ...server.filter((id) => !isChanged(id)),
  ...here.filter(isChanged),
]

/** People whom the user doesn't want to see. Changes are sent as soon as possible. Screens use `blockUser` and similar functions. */
export const useBlocksStore = create<BlocksState>()(
  persisted(
    (set, get) => {
      /** While a person is blocked, a mute has no effect. It is sent once the block has ended. */
      const sendMute = (id: number, on: boolean) => {
        const isFree = !get().ids.includes(id) && !blockNews.pending().some(({ data }) => data.id === id && data.kind === 'block')
        if (isFree) void blockNews.enqueue({ id, kind: 'mute', on })
      }
      return {
        ids: [],
        muted: [],
        block: (id) => {
          set(({ ids }) => ({ ids: mergeIds(ids, [id]) }))
          void blockNews.enqueue({ id, kind: 'block', on: true })
        },
        unblock: (id) => {
          set(({ ids }) => ({ ids: withoutId(ids, id) }))
          void blockNews.enqueue({ id, kind: 'block', on: false })
        },
        mute: (id) => {
          set(({ muted }) => ({ muted: mergeIds(muted, [id]) }))
          sendMute(id, true)
        },
        unmute: (id) => {
          set(({ muted }) => ({ muted: withoutId(muted, id) }))
          sendMute(id, false)
        },
        addLists: ({ block, mute, requestedAt }) => {
          const { ids, muted, applyLists } = get()
          applyLists({ block: mergeIds(withoutSamples(ids), block), mute: mergeIds(withoutSamples(muted), mute), requestedAt })
        },
        applyLists: ({ block, mute, requestedAt }) =>
          set(({ ids, muted }) => {
            const changes = [...blockNews.newerThan(requestedAt), ...blockNews.refused()].map(({ data }) => data)
            const isChanged = (id: number, kind?: 'block') => changes.some((change) => change.id === id && (!kind || change.kind === kind))
            return {
              ids: withOwnChanges(block, ids, (id) => isChanged(id, 'block')),
              // The server doesn't learn of mutes that begin or end during a block.
              muted: withOwnChanges(mute, muted, (id) => isChanged(id) || ids.includes(id)),
            }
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
      read: ({ ids, muted }) => ({ ids: storedIds(ids), muted: storedIds(muted) }),
      // Stores the new ids of samples. The list goes along into the first account, where the old ids would be other people's.
      onRehydrate: () => queueMicrotask(() => hasAccount() || useBlocksStore.setState({})),
    },
  ),
)

// For the server, the new account of a guest is a different user, who has blocked nobody. So everything is sent again.
onUserLeft((isSameUser) => {
  if (!isSameUser) return
  const { ids, muted, block, mute } = useBlocksStore.getState()
  ids.forEach(block)
  muted.forEach(mute)
})

// At each start, because the person may have returned, and would see the user and write to them.
for (const { data } of blockNews.refused()) if (data.kind === 'block') void blockNews.enqueue(data)

export const isBlockedOrMuted = (ids: readonly number[], muted: readonly number[], id: number): boolean =>
  ids.includes(id) || muted.includes(id)
