import { create } from 'zustand'
import { apiRequest, hasFields } from '#/core/net/apiClient'
import { isRefusal } from '#/core/net/apiErrors'
import { dedupe } from '#/core/net/dedupe'
import { failureOf } from '#/core/net/failure'
import { syncedValues } from '#/core/net/syncedValues'
import { isSessionEnded } from '#/core/session/sessionChange'
import { hasSession } from '#/core/session/tokens'
import { resetPerUser } from '#/core/storage/persistedStore'
import { fieldsOf, numberOf, optionalList, readList, textOf } from '#/lib/readFields'
import { requestPayment } from '../walletStore'
import { loadSentGifts } from './giftInventory'
import { giftById } from './gifts'
import { type Occasion, useGiftsStore } from './giftsStore'

/** A person's gifts, as others see them. */
interface UserGifts {
  /** How many they have of each gift. */
  shelf: { ref: string; n: number }[]
  wishes: string[]
  /** How many gifts they have received in total. */
  total: number
}
export const useUserGiftsStore = create<{ byUser: Readonly<Record<number, UserGifts>> }>()(() => ({ byUser: {} }))
resetPerUser(useUserGiftsStore)

const storeUserGifts = (userId: number, gifts: UserGifts) =>
  useUserGiftsStore.setState(({ byUser }) => ({ byUser: { ...byUser, [userId]: gifts } }))

const knownGifts = (ids: string[]) => ids.filter((id) => giftById(id))

const readUserGifts = dedupe(async (userId: number): Promise<boolean> => {
  try {
    const response = await apiRequest(`/users/${userId}/gifts`)
    if (!hasFields(response)) throw new Error('api: no gifts in the response')
    const { shelf, wishes, total } = fieldsOf(response)
    storeUserGifts(userId, {
      shelf: optionalList(shelf, ({ ref, n }) => (giftById(textOf(ref)) ? { ref: String(ref), n: numberOf(n) ?? 1 } : null)),
      wishes: knownGifts(optionalList(wishes, 'string')),
      total: numberOf(total) ?? 0,
    })
    return true
  } catch {
    return false
  }
})

/**
 * Loads a person's gifts once per run of the app, or again with `force`. The known data stays meanwhile. Returns false if there is no
 * response.
 */
export const loadUserGifts = async (userId: number, force = false): Promise<boolean> =>
  (!force && !!useUserGiftsStore.getState().byUser[userId]) || readUserGifts(userId)

type SendOutcome =
  /** `wish`: the gift was on their wish list. */
  | { ok: true; wish: boolean }
  /**
   * The server's error code. `unsure`: the outcome is unknown, and repeating it doesn't pay twice. `left`: the sender has signed out, so
   * nobody must be told.
   */
  | {
      ok: false
      error: 'insufficient_balance' | 'insufficient_gems' | 'gift_blocked' | 'gift_self' | 'unsure' | 'left' | 'other' | (string & {})
    }

/** The name of a gift that is being sent, for `useOperation`. */
export const giftOperation = (userId: number | string, gift: string): string => `gift ${userId} ${gift}`

export async function sendGift(userId: number | string, gift: string, occasion?: Occasion): Promise<SendOutcome> {
  try {
    const path = `/users/${encodeURIComponent(userId)}/gift`
    const json = { gift, occasion }
    const isValidResponse = (response: unknown) => (numberOf(fieldsOf(response).coins) ?? numberOf(fieldsOf(response).gems)) !== null
    const options = { method: 'POST', json, once: giftOperation(userId, gift), isValidResponse } as const
    const response = fieldsOf(await requestPayment(path, options, giftById(gift)))
    const wish = response.wish === true
    if (wish) removeWish(Number(userId), gift)
    void readUserGifts.runAgain(Number(userId))
    return { ok: true, wish }
  } catch (error) {
    if (isRefusal(error)) return { ok: false, error: error.code ?? 'other' }
    if (isSessionEnded(error)) return { ok: false, error: 'left' }
    if (failureOf(error) === 'account') return { ok: false, error: 'account' }
    // The gift may have been sent although the response was lost.
    void loadSentGifts(true)
    void readUserGifts.runAgain(Number(userId))
    return { ok: false, error: 'unsure' }
  }
}

/** Removes a fulfilled wish from the list. If the same gift is on it twice, the second one stays. */
function removeWish(userId: number, gift: string): void {
  const known = useUserGiftsStore.getState().byUser[userId]
  const place = known?.wishes.indexOf(gift) ?? -1
  if (known && place >= 0) storeUserGifts(userId, { ...known, wishes: known.wishes.filter((_, k) => k !== place) })
}

export const MAX_WISHES = 3

/** The list is saved as a whole, with the wishes that this version of the app doesn't know. */
const wishing = syncedValues<{ refs: string[] }>('wishes', {
  stores: [useGiftsStore],
  read: ({ refs }) => {
    const unknown = optionalList<string>(refs, 'string').filter((ref) => !giftById(ref))
    return { refs: [...useGiftsStore.getState().wishes, ...unknown].slice(0, MAX_WISHES) }
  },
  show: ({ refs = [] }) => useGiftsStore.setState({ wishes: knownGifts(refs).slice(0, MAX_WISHES) }),
  lists: ['refs'],
  // Another phone may have added wishes, or somebody may have granted one.
  before: async () => {
    if (!(await loadMyWishes())) throw new Error('the wishes couldn’t be read')
  },
  call: (json) => ({ method: 'PUT', path: '/me/gifts/wishes', json }),
  refetch: () => loadMyWishes(),
})

/** Reads the user's wishes from the server. Returns false if there was no response. */
export async function loadMyWishes(): Promise<boolean> {
  // Without an account, only this phone has them.
  if (!hasSession()) return true
  try {
    wishing.applyServerValues({ refs: readList(fieldsOf(await apiRequest('/me/gifts/wishes')).wishes, 'string') as string[] })
    return true
  } catch {
    return false
  }
}

/** Shows the new list at once, and sends it as soon as possible. If the server refuses it, restores the old one and returns false. */
export async function saveWishes(wishes: string[]): Promise<boolean> {
  useGiftsStore.setState({ wishes })
  return (await wishing.send()) === null
}
