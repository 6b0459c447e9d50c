import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { joinEntries, NOT_REQUESTED, pagedRequests, type RequestState, requestPage, withFirstPage } from '#/core/net/reading/pagedRequests'
import { shouldRefetch } from '#/core/net/reading/shouldRefetch'
import { apiRequest } from '#/core/net/request/apiClient'
import { dedupe } from '#/core/net/request/dedupe'
import { queuedWrite } from '#/core/net/writing/writeQueue'
import { useHasSession } from '#/core/session/tokens'
import { persisted, resetPerUser } from '#/core/storage/persistedStore'
import { type Fields, fieldsOf, numberOf, optionalList, readList, textOf } from '#/lib/readFields'
import { MINUTE } from '#/lib/time'
import { isBlocked, onBlocksChanged, useIsBlocked } from '#/people/blocked'
import { readName } from '#/people/readName'
import { useBadgeStore } from '../badges/badgeStore'
import { giftById, giftKindCount } from './gifts'
import { type GiftRecord, MAX_KEPT, type Occasion, useGiftsStore } from './giftsStore'

const UNSEEN_FRESH_MS = 15_000

/** How far a list of gifts has loaded. The gifts themselves are in `useGiftsStore`. */
interface Paged extends RequestState {
  /** The next page; null after the last one. */
  cursor: string | null
  /** The number of gifts on all pages. */
  total: number | null
}
const UNREAD: Paged = { ...NOT_REQUESTED, cursor: null, total: null }
export const useGiftInventoryStore = create<Paged>()(() => UNREAD)
export const useSentGiftsStore = create<Paged>()(() => UNREAD)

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
  /** The keys of gifts that the user has left wrapped. They show again on the gifts page. */
  putOff: readonly string[]
  at: number
}
export const useUnseenGiftsStore = create<UnseenGifts>()(
  persisted((): UnseenGifts => ({ list: [], fromBlocked: [], putOff: [], at: 0 }), {
    name: 'kv.gifts.putOff',
    scope: 'account',
    partialize: ({ putOff }) => ({ putOff }),
    read: ({ putOff }) => ({ putOff: optionalList<string>(putOff, 'string') }),
  }),
)

/** The gifts that the user can unwrap now. */
export const waitingGifts = ({ list, putOff }: UnseenGifts): GiftArrival[] => list.filter(({ key }) => !putOff.includes(key))

for (const store of [useGiftInventoryStore, useSentGiftsStore]) resetPerUser(store)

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
  return known === null ? null : { id: known, name: readName(name) ?? '', photo: textOf(avatar) }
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

function toSentGift(row: Fields): GiftRecord | null {
  const gift = giftById(textOf(row.ref))
  if (!gift) return null
  // Null for a deleted account.
  const to = parsePerson(row.to)
  return {
    key: `sent:${row.id}`,
    gift: gift.id,
    who: String(to?.id ?? ''),
    whoName: to?.name || undefined,
    whoPhoto: to?.photo,
    at: numberOf(row.at) ?? 0,
    occasion: parseOccasion(row),
  }
}

interface GiftsPage {
  gifts: GiftRecord[]
  cursor: string | null
  total: number | null
}

async function fetchGifts(path: string, cursor: string | null, toRecord: (row: Fields) => GiftRecord | null): Promise<GiftsPage> {
  const { data, meta, cursor: next } = await requestPage(path, cursor, ['gifts'])
  return { gifts: readList(data, toRecord), cursor: next, total: numberOf(meta.total) }
}

function giftRequests(side: 'got' | 'sent', store: typeof useSentGiftsStore, fetchPage: (cursor: string | null) => Promise<GiftsPage>) {
  const getGifts = () => useGiftsStore.getState()[side]
  function showGifts({ gifts, cursor, total }: GiftsPage): void {
    useGiftsStore.setState({ [side]: gifts })
    store.setState({ cursor, total })
    if (side === 'got') useBadgeStore.getState().raise('gift.kinds', giftKindCount(gifts))
  }
  return pagedRequests({
    fetchPage,
    getState: store.getState,
    setState: store.setState,
    showFirst: (page) => {
      const { at, cursor } = store.getState()
      // Until then, the list is what the phone has stored.
      showGifts(at === null ? page : withFirstPage('gifts', { gifts: getGifts(), cursor }, page))
    },
    showNext: (page) => showGifts({ ...page, gifts: joinEntries(getGifts(), page.gifts) }),
    freshMs: MINUTE,
    reads: ['gifts'],
  })
}

export const { load: loadInventory, loadMore: loadMoreInventory } = giftRequests('got', useGiftInventoryStore, async (cursor) => {
  const page = await fetchGifts('/me/inventory?kind=gift&limit=50', cursor, toGiftRecord)
  // Otherwise a gift that is still wrapped would show, such as one that has come while the phone slept.
  if (!cursor) await readUnseen()
  return page
})

export const { load: loadSentGifts, loadMore: loadMoreSentGifts } = giftRequests('sent', useSentGiftsStore, (cursor) =>
  fetchGifts('/me/gifts/sent?limit=50', cursor, toSentGift),
)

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
  changes: ['gifts'],
  call: (ids) => ({ path: '/me/inventory/seen', json: ids }),
  onRefused: null,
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
  const seenIds = seen.pending().flatMap(({ data }) => data.ids)
  showUnseen(list.filter(({ id }) => !seenIds.includes(id)))
  useUnseenGiftsStore.setState(({ putOff }) => ({ at: serverNow(), putOff: putOff.filter((key) => list.some((gift) => gift.key === key)) }))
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
  await seen.enqueue({ ids })
  // They belong on the shelf now, so reload it even if it is recent.
  void loadInventory(true)
}
