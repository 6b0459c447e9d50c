import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { apiRequest } from '#/core/net/apiClient'
import { dedupe } from '#/core/net/dedupe'
import { shouldRefetch } from '#/core/net/shouldRefetch'
import { queuedWrite } from '#/core/net/writeQueue'
import { useHasSession } from '#/core/session/tokens'
import { resetPerUser } from '#/core/storage/persistedStore'
import { type Fields, fieldsOf, idOf, numberOf, readList, textOf } from '#/lib/readFields'
import { MINUTE } from '#/lib/time'
import { isBlocked, onBlocksChanged, useIsBlocked } from '#/people/blocked'
import { useBadgeStore } from '../badges/badgeStore'
import { giftById, giftKindCount } from './gifts'
import { type GiftRecord, MAX_KEPT, type Occasion, useGiftsStore } from './giftsStore'

const PAGE = 50
const FRESH_MS = MINUTE
const UNSEEN_FRESH_MS = 15_000

/** The loading state of a list of gifts. */
interface Reading {
  loading: boolean
  /** The last request got no response. */
  failed: boolean
  /** When the list was last loaded. */
  at: number | null
}
const UNREAD: Reading = { loading: false, failed: false, at: null }
interface Paged extends Reading {
  /** The next page; null after the last one. */
  cursor: string | null
  /** The number of gifts on all pages. */
  total: number | null
}
export const useGiftInventoryStore = create<Paged>()(() => ({ ...UNREAD, cursor: null, total: null }))
export const useSentGiftsStore = create<Paged>()(() => ({ ...UNREAD, cursor: null, total: null }))

/** A received gift that the user hasn't unwrapped yet. */
export interface GiftArrival {
  key: string
  /** The id in the inventory. */
  id: number | string
  gift: string
  from: { id: number; name: string; photo: string | null } | null
  /** A gift without a sender can also be from a deleted account. */
  isFromChest: boolean
  occasion?: Occasion
  /** The coins that the user got with it. */
  cut: number
}
interface UnseenGifts {
  list: GiftArrival[]
  /** Gifts from people whom the user has blocked. They aren't shown until the block ends. */
  fromBlocked: GiftArrival[]
  /** The keys of gifts that the user has left wrapped. They show again on the gifts page, or in the next run of the app. */
  putOff: readonly string[]
  at: number
}
export const useUnseenGiftsStore = create<UnseenGifts>()(() => ({ list: [], fromBlocked: [], putOff: [], at: 0 }))

/** The gifts that the user can unwrap now. */
export const waitingGifts = ({ list, putOff }: UnseenGifts): GiftArrival[] => list.filter(({ key }) => !putOff.includes(key))

for (const store of [useGiftInventoryStore, useSentGiftsStore, useUnseenGiftsStore]) resetPerUser(store)

const isFromBlocked = ({ from }: GiftArrival) => isBlocked(from?.id)
const unseenGifts = ({ list, fromBlocked } = useUnseenGiftsStore.getState()) => [...list, ...fromBlocked]
const showUnseen = (all: readonly GiftArrival[]) =>
  useUnseenGiftsStore.setState({ list: all.filter((gift) => !isFromBlocked(gift)), fromBlocked: all.filter(isFromBlocked) })
onBlocksChanged(() => showUnseen(unseenGifts()))

const parseOccasion = (row: Fields): Occasion | undefined => (fieldsOf(row.meta).occasion === 'birthday' ? 'birthday' : undefined)
const parseRows = (response: unknown) => readList(fieldsOf(response).data, fieldsOf)
const parsePerson = (value: unknown) => {
  const { id, name, avatar } = fieldsOf(value)
  const known = numberOf(id)
  return known === null ? null : { id: known, name: textOf(name) ?? '', photo: textOf(avatar) }
}
const getSource = (row: Fields) => textOf(fieldsOf(row.source).kind) ?? 'chest'
/** Null for a gift from a chest or a deleted account. */
const getGiver = (row: Fields) => (getSource(row) === 'user' ? parsePerson(row.from) : null)
const keyOf = ({ id }: Fields) => `inv:${id}`

/** Converts a row of the inventory. Returns null if it isn't a gift or this version of the app doesn't know it. */
export function toGiftRecord(value: unknown): GiftRecord | null {
  const row = fieldsOf(value)
  const gift = giftById(textOf(row.ref))
  if (row.kind !== 'gift' || !gift) return null
  const from = getGiver(row)
  return {
    key: keyOf(row),
    gift: gift.id,
    at: numberOf(row.at) ?? 0,
    occasion: parseOccasion(row),
    ...(from ? { who: String(from.id), whoName: from.name || undefined, whoPhoto: from.photo } : { who: getSource(row) }),
  }
}

async function readPage(cursor: string | null): Promise<GiftRecord[]> {
  const query = new URLSearchParams({ kind: 'gift', limit: String(PAGE) })
  if (cursor) query.set('cursor', cursor)
  const response = await apiRequest(`/me/inventory?${query}`, { reads: ['gifts'] })
  const rows = parseRows(response)
  const meta = fieldsOf(fieldsOf(response).meta)
  useGiftInventoryStore.setState({ cursor: idOf(meta.cursor), total: numberOf(meta.total) })
  return rows.flatMap((row) => toGiftRecord(row) ?? [])
}

/** Returns false if there was no response. The shown list then stays, and the next call tries again. */
async function whileLoading(store: Pick<typeof useSentGiftsStore, 'setState'>, read: () => Promise<void>): Promise<boolean> {
  store.setState({ loading: true })
  const failed = await read().then(
    () => false,
    () => true,
  )
  store.setState({ loading: false, failed })
  return !failed
}

/** Loads the newest gifts. Returns false if there was no response, or if another page is loading. */
export async function loadInventory(force = false): Promise<boolean> {
  const { loading, at } = useGiftInventoryStore.getState()
  if (loading || !shouldRefetch(at, FRESH_MS, ['gifts'], force)) return !loading
  return whileLoading(useGiftInventoryStore, async () => {
    const { cursor } = useGiftInventoryStore.getState()
    const got = await readPage(null)
    const { got: known } = useGiftsStore.getState()
    // Later pages that were already loaded stay, so that nobody loses their place.
    const last = at !== null && useGiftInventoryStore.getState().cursor ? known.findIndex(({ key }) => key === got.at(-1)?.key) : -1
    const others = last < 0 ? [] : known.slice(last + 1)
    if (others.length) useGiftInventoryStore.setState({ cursor })
    // Otherwise the gifts that are still wrapped would show.
    if (!useUnseenGiftsStore.getState().at) await readUnseen()
    showOnShelf([...got, ...others])
    useGiftInventoryStore.setState({ at: serverNow() })
  })
}

function showOnShelf(got: GiftRecord[]): void {
  useGiftsStore.setState({ got })
  useBadgeStore.getState().raise('gift.kinds', giftKindCount(got))
}

/** Loads the next page. Returns false if that failed. */
export async function loadMoreInventory(): Promise<boolean> {
  const { loading, cursor } = useGiftInventoryStore.getState()
  if (loading || !cursor) return true
  return whileLoading(useGiftInventoryStore, async () => {
    const more = await readPage(cursor)
    const { got } = useGiftsStore.getState()
    const known = new Set(got.map(({ key }) => key))
    showOnShelf([...got, ...more.filter(({ key }) => !known.has(key))])
  })
}

async function readSentPage(cursor: string | null): Promise<GiftRecord[]> {
  const query = new URLSearchParams({ limit: String(PAGE) })
  if (cursor) query.set('cursor', cursor)
  const response = await apiRequest(`/me/gifts/sent?${query}`, { reads: ['gifts'] })
  const rows = parseRows(response)
  const meta = fieldsOf(fieldsOf(response).meta)
  useSentGiftsStore.setState({ cursor: idOf(meta.cursor), total: numberOf(meta.total) })
  return rows.flatMap((row): GiftRecord[] => {
    const gift = giftById(textOf(row.ref))
    const to = parsePerson(row.to)
    if (!gift || !to) return []
    const { id, name, photo } = to
    return [
      {
        key: `sent:${row.id}`,
        gift: gift.id,
        who: String(id),
        whoName: name || undefined,
        whoPhoto: photo,
        at: numberOf(row.at) ?? 0,
        occasion: parseOccasion(row),
      },
    ]
  })
}

const readSent = dedupe(() =>
  whileLoading(useSentGiftsStore, async () => {
    useGiftsStore.setState({ sent: await readSentPage(null) })
    useSentGiftsStore.setState({ at: serverNow() })
  }),
)

/** Loads the next page. Returns false if that failed. */
export async function loadMoreSentGifts(): Promise<boolean> {
  const { loading, cursor } = useSentGiftsStore.getState()
  if (loading || !cursor) return true
  return whileLoading(useSentGiftsStore, async () => {
    const more = await readSentPage(cursor)
    useGiftsStore.setState(({ sent }) => ({ sent: [...sent, ...more.filter(({ key }) => !sent.some((known) => known.key === key))] }))
  })
}

/** `force`: reload even if the list is recent, for callers who know of a new gift. */
export async function loadSentGifts(force = false): Promise<boolean> {
  return !shouldRefetch(useSentGiftsStore.getState().at, FRESH_MS, ['gifts'], force) || (force ? readSent.runAgain() : readSent())
}

/** The gifts that the user has sent or received, without those of blocked people. */
function useRecords(side: 'got' | 'sent'): GiftRecord[] {
  const isHidden = useIsBlocked()
  return useGiftsStore((gifts) => gifts[side]).filter(({ who }) => !isHidden(Number(who)))
}
export const useSentGifts = (): GiftRecord[] => useRecords('sent')

/** The gifts on the shelf, without wrapped ones, which should stay a surprise. */
export function useShelf(): GiftRecord[] {
  const got = useRecords('got')
  const unseen = useUnseenGiftsStore(({ list }) => list)
  return unseen.length ? got.filter(({ key }) => !unseen.some((arrival) => arrival.key === key)) : got
}

/** Includes the gifts on pages that haven't been loaded. Null while the number isn't known. */
function useWholeCount(shown: number, known: number, { total, at }: Paged): number | null {
  if (!useHasSession()) return shown
  // The phone stores only the newest gifts.
  if (at === null) return shown && known < MAX_KEPT ? shown : null
  return shown + Math.max(0, (total ?? 0) - known)
}
export const useShelfCount = (): number | null =>
  useWholeCount(
    useShelf().length,
    useGiftsStore(({ got }) => got.length),
    useGiftInventoryStore(),
  )
export const useSentCount = (): number | null =>
  useWholeCount(
    useSentGifts().length,
    useGiftsStore(({ sent }) => sent.length),
    useSentGiftsStore(),
  )

const seen = queuedWrite<{ ids: readonly (number | string)[] }>('gift.seen', {
  changes: [],
  call: (ids) => ({ path: '/me/inventory/seen', json: ids }),
})

const readUnseen = dedupe(async () => {
  const rows = parseRows(await apiRequest('/me/inventory/unseen', { reads: ['gifts'] }))
  const list = rows.flatMap((row): GiftArrival[] => {
    const gift = giftById(textOf(row.ref))
    if (!gift) return []
    const id = numberOf(row.id) ?? String(row.id)
    const [from, isFromChest] = [getGiver(row), getSource(row) === 'chest']
    return [{ key: keyOf(row), id, gift: gift.id, from, isFromChest, occasion: parseOccasion(row), cut: numberOf(row.cut) ?? 0 }]
  })
  const seenIds = seen.recent().flatMap(({ data }) => data.ids)
  showUnseen(list.filter(({ id }) => !seenIds.includes(id)))
  useUnseenGiftsStore.setState({ at: serverNow() })
  return true
})

/** Loads the gifts that the user hasn't unwrapped yet. Returns false if there was no response. */
export async function loadUnseenGifts(force = false): Promise<boolean> {
  if (!shouldRefetch(useUnseenGiftsStore.getState().at, UNSEEN_FRESH_MS, ['gifts'], force)) return true
  return (force ? readUnseen.runAgain() : readUnseen()).catch(() => false)
}

export async function markGiftsSeen(ids: readonly (number | string)[]): Promise<void> {
  if (!ids.length) return
  showUnseen(unseenGifts().filter(({ id }) => !ids.includes(id)))
  // They belong on the shelf now, so reload it even if it is recent.
  void loadInventory(true)
  await seen.enqueue({ ids })
}
