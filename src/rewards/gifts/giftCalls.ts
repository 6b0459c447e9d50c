import { create } from 'zustand'
import { apiRequest, type Deed, isRefusal } from '#/core/net/apiClient'
import { fromServer } from '#/core/net/withoutAccount'
import { forgetWithOwner } from '#/lib/keptStore'
import { fieldsOf, listOf, numberOf, textOf } from '#/lib/readFields'
import { syncWallet } from '#/rewards/walletStore'
import { loadSentGifts } from './giftInventory'
import { giftById } from './gifts'
import { type Occasion, useGiftsStore } from './giftsStore'

/** What others see of somebody's gifts. */
interface UserGifts {
  /** How many they hold of each. */
  shelf: { ref: string; n: number }[]
  wishes: string[]
  /** How many they were given in all. */
  total: number
}
export const useUserGiftsStore = create<{ byUser: Readonly<Record<number, UserGifts>> }>()(() => ({ byUser: {} }))
forgetWithOwner(useUserGiftsStore)

const put = (userId: number, gifts: UserGifts) => useUserGiftsStore.setState(({ byUser }) => ({ byUser: { ...byUser, [userId]: gifts } }))

const wishesIn = (reply: unknown) => (listOf<string>(fieldsOf(reply).wishes, 'string') ?? []).filter((id) => giftById(id))

/** Reads somebody's shelf once in a run of the app. */
export async function loadUserGifts(userId: number, force = false): Promise<void> {
  if (!force && useUserGiftsStore.getState().byUser[userId]) return
  const reply = await fromServer(null, () => apiRequest(`/users/${userId}/gifts`))
  if (!reply) return
  const { shelf, total } = fieldsOf(reply)
  const rows = (listOf<object>(shelf, 'object') ?? []).map(fieldsOf)
  put(userId, {
    shelf: rows.flatMap(({ ref, n }) => (giftById(textOf(ref)) ? [{ ref: String(ref), n: numberOf(n) ?? 1 }] : [])),
    wishes: wishesIn(reply),
    total: numberOf(total) ?? 0,
  })
}

type SendOutcome =
  /** `wish`: it was on their list. */
  | { ok: true; coins: number | null; gems: number | null; wish: boolean }
  /** The server's word for its refusal. `offline`: nobody knows yet, and the same call again pays no second time. */
  | { ok: false; error: 'insufficient_balance' | 'insufficient_gems' | 'gift_blocked' | 'gift_self' | 'offline' | 'other' | (string & {}) }

/** Gives a gift and pays for it, once for each `deed`. What it changes in the wallet is told and not done. */
export async function sendGift(userId: number | string, gift: string, occasion?: Occasion, deed?: Deed): Promise<SendOutcome> {
  try {
    const path = `/users/${encodeURIComponent(userId)}/gift`
    const reply = fieldsOf(await apiRequest(path, { method: 'POST', json: { gift, occasion }, once: deed ?? true }))
    const [coins, gems] = [numberOf(reply.coins), numberOf(reply.gems)]
    // An answer that says nothing is none.
    if (coins === null && gems === null) throw new Error('the gift was not answered')
    const wish = reply.wish === true
    if (wish) takeOffWishes(Number(userId), gift)
    return { ok: true, coins, gems, wish }
  } catch (error) {
    if (isRefusal(error)) return { ok: false, error: error.code ?? 'other' }
    // It may have been sent, and its answer lost.
    void syncWallet()
    void loadSentGifts(true)
    return { ok: false, error: 'offline' }
  }
}

/** A wish that came true leaves the list; a second one of the same gift stays. */
function takeOffWishes(userId: number, gift: string): void {
  const known = useUserGiftsStore.getState().byUser[userId]
  const place = known?.wishes.indexOf(gift) ?? -1
  if (known && place >= 0) put(userId, { ...known, wishes: known.wishes.filter((_, k) => k !== place) })
}

async function readWishes(): Promise<void> {
  useGiftsStore.setState({ wishes: wishesIn(await apiRequest('/me/gifts/wishes')) })
}

export const loadMyWishes = (): Promise<void> => fromServer(undefined, readWishes)

/** Shows the new list at once. False, and the old list again, when the server doesn't have it. */
export async function saveWishes(wishes: string[]): Promise<boolean> {
  const { wishes: before } = useGiftsStore.getState()
  useGiftsStore.setState({ wishes })
  try {
    useGiftsStore.setState({ wishes: wishesIn(await apiRequest('/me/gifts/wishes', { method: 'PUT', json: { refs: wishes } })) })
    return true
  } catch (error) {
    useGiftsStore.setState({ wishes: before })
    if (isRefusal(error)) return false
    // Its answer was lost, and the server may have the new list.
    await loadMyWishes()
    return String(useGiftsStore.getState().wishes) === String(wishes)
  }
}
