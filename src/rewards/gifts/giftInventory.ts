import { create } from 'zustand'
import { apiRequest } from '#/core/net/apiClient'
import { deedKind } from '#/core/net/deeds'
import { isDue } from '#/core/net/isDue'
import { serverNow } from '#/core/net/serverClock'
import { sharedRead } from '#/core/net/sharedRead'
import { forgetWithOwner } from '#/lib/keptStore'
import { type Fields, fieldsOf, idOf, numberOf, readList, textOf } from '#/lib/readFields'
import { MINUTE } from '#/lib/time'
import { useBadgeStore } from '../badges/badgeStore'
import { giftById, giftKindCount } from './gifts'
import { type GiftRecord, type Occasion, useGiftsStore } from './giftsStore'

const PAGE = 50
const FRESH_MS = MINUTE
const UNSEEN_FRESH_MS = 15_000

/** How far the received gifts were read. */
interface Reading {
  loading: boolean
  /** The last read found no answer. */
  failed: boolean
  /** When the list was last read. */
  at: number | null
}
const UNREAD: Reading = { loading: false, failed: false, at: null }
export const useGiftInventoryStore = create<Reading & { cursor: string | null; total: number | null }>()(() => ({
  ...UNREAD,
  cursor: null,
  total: null,
}))
export const useSentGiftsStore = create<Reading>()(() => UNREAD)

/** A gift that has come and was not unwrapped yet. */
export interface GiftArrival {
  key: string
  /** In the inventory. */
  id: number | string
  gift: string
  from: { id: number; name: string; photo: string | null } | null
  occasion?: Occasion
  /** The coins that it has brought. */
  cut: number
}
export const useUnseenGiftsStore = create<{ list: GiftArrival[]; at: number }>()(() => ({ list: [], at: 0 }))

for (const store of [useGiftInventoryStore, useSentGiftsStore, useUnseenGiftsStore]) forgetWithOwner(store)

const occasionOf = (row: Fields): Occasion | undefined => (fieldsOf(row.meta).occasion === 'birthday' ? 'birthday' : undefined)
const rowsOf = (reply: unknown) => readList(fieldsOf(reply).data, fieldsOf)
const personIn = (value: unknown) => {
  const { id, name, avatar } = fieldsOf(value)
  const known = numberOf(id)
  return known === null ? null : { id: known, name: textOf(name) ?? '', photo: textOf(avatar) }
}
/** The person who gave it; nobody where it came out of a chest. */
const giverOf = (row: Fields) => (fieldsOf(row.source).kind === 'user' ? personIn(row.from) : null)
const keyOf = ({ id }: Fields) => `inv:${id}`

/** A row of the inventory, unless it is no gift that this app knows. */
export function toGiftRecord(value: unknown): GiftRecord | null {
  const row = fieldsOf(value)
  const gift = giftById(textOf(row.ref))
  if (row.kind !== 'gift' || !gift) return null
  const from = giverOf(row)
  return {
    key: keyOf(row),
    gift: gift.id,
    at: numberOf(row.at) ?? 0,
    occasion: occasionOf(row),
    ...(from
      ? { who: String(from.id), whoName: from.name || undefined, whoPhoto: from.photo }
      : { who: textOf(fieldsOf(row.source).kind) ?? 'chest' }),
  }
}

async function readPage(cursor: string | null): Promise<GiftRecord[]> {
  const query = new URLSearchParams({ kind: 'gift', limit: String(PAGE) })
  if (cursor) query.set('cursor', cursor)
  const reply = await apiRequest(`/me/inventory?${query}`)
  const rows = rowsOf(reply)
  const meta = fieldsOf(fieldsOf(reply).meta)
  useGiftInventoryStore.setState({ cursor: idOf(meta.cursor), total: numberOf(meta.total) })
  return rows.flatMap((row) => toGiftRecord(row) ?? [])
}

/** False: there was no answer. What is shown stays then, and the next call asks again. */
async function whileLoading(store: Pick<typeof useSentGiftsStore, 'setState'>, read: () => Promise<void>): Promise<boolean> {
  store.setState({ loading: true })
  const failed = await read().then(
    () => false,
    () => true,
  )
  store.setState({ loading: false, failed })
  return !failed
}

/** The first page takes the place of the whole list. */
export async function loadInventory(force = false): Promise<void> {
  const { loading, at } = useGiftInventoryStore.getState()
  if (loading || !isDue(at, FRESH_MS, force)) return
  await whileLoading(useGiftInventoryStore, async () => {
    shelve(await readPage(null))
    useGiftInventoryStore.setState({ at: serverNow() })
  })
}

function shelve(got: GiftRecord[]): void {
  useGiftsStore.setState({ got })
  useBadgeStore.getState().raise('gift.kinds', giftKindCount(got))
}

/** The next page. False: it didn't come. */
export async function loadMoreInventory(): Promise<boolean> {
  const { loading, cursor } = useGiftInventoryStore.getState()
  if (loading || !cursor) return true
  return whileLoading(useGiftInventoryStore, async () => {
    const more = await readPage(cursor)
    const { got } = useGiftsStore.getState()
    const known = new Set(got.map(({ key }) => key))
    shelve([...got, ...more.filter(({ key }) => !known.has(key))])
  })
}

const readSent = sharedRead(() =>
  whileLoading(useSentGiftsStore, async () => {
    const rows = rowsOf(await apiRequest(`/me/gifts/sent?limit=${PAGE}`))
    const sent = rows.flatMap((row): GiftRecord[] => {
      const gift = giftById(textOf(row.ref))
      const to = personIn(row.to)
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
          occasion: occasionOf(row),
        },
      ]
    })
    useGiftsStore.setState({ sent })
    useSentGiftsStore.setState({ at: serverNow() })
  }),
)

/** `force`: for who knows of another one, too. */
export async function loadSentGifts(force = false): Promise<void> {
  if (isDue(useSentGiftsStore.getState().at, FRESH_MS, force)) await (force ? readSent.afresh() : readSent())
}

/** What stands on the shelf: a gift that waits to be unwrapped would be no surprise there. */
export function useShelf(): GiftRecord[] {
  const got = useGiftsStore((gifts) => gifts.got)
  const unseen = useUnseenGiftsStore(({ list }) => list)
  return unseen.length ? got.filter(({ key }) => !unseen.some((arrival) => arrival.key === key)) : got
}

const seen = deedKind<{ ids: readonly (number | string)[] }>('gift.seen', {
  call: (ids) => ({ path: '/me/inventory/seen', json: ids }),
})

/** Reads what waits to be unwrapped. */
export async function loadUnseenGifts(force = false): Promise<void> {
  if (!isDue(useUnseenGiftsStore.getState().at, UNSEEN_FRESH_MS, force)) return
  // Before it asks, so that others who want to know meanwhile don't ask too.
  useUnseenGiftsStore.setState({ at: serverNow() })
  const rows = await apiRequest('/me/inventory/unseen')
    .then(rowsOf)
    .catch(() => null)
  if (!rows) return
  const list = rows.flatMap((row): GiftArrival[] => {
    const gift = giftById(textOf(row.ref))
    if (!gift) return []
    const id = numberOf(row.id) ?? String(row.id)
    return [{ key: keyOf(row), id, gift: gift.id, from: giverOf(row), occasion: occasionOf(row), cut: numberOf(row.cut) ?? 0 }]
  })
  const told = seen.waiting().flatMap(({ data }) => data.ids)
  useUnseenGiftsStore.setState({ list: list.filter(({ id }) => !told.includes(id)) })
}

export async function markGiftsSeen(ids: readonly (number | string)[]): Promise<void> {
  if (!ids.length) return
  useUnseenGiftsStore.setState(({ list }) => ({ list: list.filter(({ id }) => !ids.includes(id)) }))
  // They stand on the shelf now, however lately that was read.
  void loadInventory(true)
  await seen.tell({ ids })
}
