import { create } from 'zustand'
import { apiRequest, type Deed, isRefusal, isTold, newDeed } from '#/core/net/apiClient'
import { isVisitOver } from '#/core/net/visit'
import { fromServer } from '#/core/net/withoutAccount'
import { forgetWithOwner, ownMemory } from '#/lib/keptStore'
import { fieldsOf, numberOf, readList, textOf } from '#/lib/readFields'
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

const wishesIn = (reply: unknown) => readList<string>(fieldsOf(reply).wishes, 'string').filter((id) => giftById(id))

/** Reads somebody's shelf once in a run of the app, and with `force` again. What is known stays meanwhile. */
export async function loadUserGifts(userId: number, force = false): Promise<void> {
  if (!force && useUserGiftsStore.getState().byUser[userId]) return
  await fromServer(undefined, async () => {
    const reply = await apiRequest(`/users/${userId}/gifts`)
    const { shelf, total } = fieldsOf(reply)
    put(userId, {
      shelf: readList(shelf, ({ ref, n }) => (giftById(textOf(ref)) ? { ref: String(ref), n: numberOf(n) ?? 1 } : null)),
      wishes: wishesIn(reply),
      total: numberOf(total) ?? 0,
    })
  })
}

/** Reads a shelf again that is known. */
const renewUserGifts = async (userId: number): Promise<void> => {
  if (useUserGiftsStore.getState().byUser[userId]) await loadUserGifts(userId, true)
}

type SendOutcome =
  /** `wish`: it was on their list. */
  | { ok: true; coins: number | null; gems: number | null; wish: boolean }
  /**
   * The server's word for its refusal. `offline`: nobody knows yet, and the same `deed` again pays no second time. `left`: who sent it isn't
   * here any more, and nobody is to be told.
   */
  | {
      ok: false
      error: 'insufficient_balance' | 'insufficient_gems' | 'gift_blocked' | 'gift_self' | 'offline' | 'left' | 'other' | (string & {})
    }

/**
 * As what a gift was first asked for. Another call would be another gift, and whose birthday it is may be heard of, or be over, since. Of a
 * deed from before a restart only its calls are known.
 */
const firstOccasion = ({ unanswered }: Deed, now?: Occasion): Occasion | undefined => {
  const [call] = unanswered.keys()
  if (call === undefined) return now
  return call.includes('"occasion":"birthday"') ? 'birthday' : undefined
}

/** Gives a gift and pays for it, once for each `deed`: the next one may be the same gift on purpose. What it changes in the wallet is told and not done. */
export async function sendGift(userId: number | string, gift: string, occasion?: Occasion, deed = newDeed()): Promise<SendOutcome> {
  try {
    const path = `/users/${encodeURIComponent(userId)}/gift`
    const json = { gift, occasion: firstOccasion(deed, occasion) }
    const isAnswer = (reply: unknown) => (numberOf(fieldsOf(reply).coins) ?? numberOf(fieldsOf(reply).gems)) !== null
    const reply = fieldsOf(await apiRequest(path, { method: 'POST', json, once: deed, isAnswer }))
    const [coins, gems] = [numberOf(reply.coins), numberOf(reply.gems)]
    const wish = reply.wish === true
    if (wish) takeOffWishes(Number(userId), gift)
    void renewUserGifts(Number(userId))
    return { ok: true, coins, gems, wish }
  } catch (error) {
    if (isRefusal(error)) return { ok: false, error: error.code ?? 'other' }
    if (isVisitOver(error)) return { ok: false, error: 'left' }
    // It may have been sent, and its answer lost.
    void syncWallet()
    void loadSentGifts(true)
    void renewUserGifts(Number(userId))
    return { ok: false, error: 'offline' }
  }
}

/** A wish that came true leaves the list; a second one of the same gift stays. */
function takeOffWishes(userId: number, gift: string): void {
  const known = useUserGiftsStore.getState().byUser[userId]
  const place = known?.wishes.indexOf(gift) ?? -1
  if (known && place >= 0) put(userId, { ...known, wishes: known.wishes.filter((_, k) => k !== place) })
}

/** The list that the server hasn't answered yet: no answer to anything else undoes it. */
let wanted: readonly string[] | null = null

const mine = ownMemory(() => ({ isRead: false }))

async function readWishes(): Promise<void> {
  const wishes = wishesIn(await apiRequest('/me/gifts/wishes'))
  mine().isRead = true
  if (!wanted) useGiftsStore.setState({ wishes })
}

export const loadMyWishes = (): Promise<void> => fromServer(undefined, readWishes)

/** They are told as a whole, and another phone may have added some. False: there is no answer. */
export async function knowMyWishes(): Promise<boolean> {
  if (!mine().isRead) await loadMyWishes()
  return mine().isRead
}

/** Shows the new list at once. False, and the old list again, when the server doesn't have it. */
export async function saveWishes(wishes: string[]): Promise<boolean> {
  const { wishes: before } = useGiftsStore.getState()
  const show = (list: string[]) => {
    // A later list has its own answer on the way.
    if (wanted !== wishes) return
    wanted = null
    useGiftsStore.setState({ wishes: list })
  }
  wanted = wishes
  useGiftsStore.setState({ wishes })
  try {
    show(wishesIn(await apiRequest('/me/gifts/wishes', { method: 'PUT', json: { refs: wishes }, once: newDeed(), isAnswer: isTold })))
    return true
  } catch (error) {
    show(before)
    if (isRefusal(error)) return false
    // Its answer was lost, and the server may have the new list.
    await loadMyWishes()
    return String(useGiftsStore.getState().wishes) === String(wishes)
  }
}
