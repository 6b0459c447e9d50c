import { create } from 'zustand'
import { apiRequest, hasFields } from '#/core/net/request/apiClient'
import { ApiError } from '#/core/net/request/apiErrors'
import { dedupe } from '#/core/net/request/dedupe'
import { requestTimeOf } from '#/core/net/request/responseAge'
import { syncedValues } from '#/core/net/writing/syncedValues'
import { hasSession } from '#/core/session/tokens'
import { resetPerUser } from '#/core/storage/persistedStore'
import { fieldsOf, numberOf, optionalList, readList, textOf } from '#/lib/readFields'
import { rethrowBug } from '#/lib/rethrowBug'
import { buy, type NotBought } from '../buy'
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
    const response = await apiRequest(`/users/${userId}/gifts`, { reads: ['gifts'] })
    if (!hasFields(response)) throw new Error('api: no gifts in the response')
    const { shelf, wishes, total } = fieldsOf(response)
    storeUserGifts(userId, {
      shelf: optionalList(shelf, ({ ref, n }) => (giftById(textOf(ref)) ? { ref: String(ref), n: numberOf(n) ?? 1 } : null)),
      wishes: knownGifts(optionalList(wishes, 'string')),
      total: numberOf(total) ?? 0,
    })
    return true
  } catch (error) {
    rethrowBug(error)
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
  /** `limited`: the person's settings forbid it. The reasons of `buy` are explained there. */
  | { ok: false; why: 'blocked' | 'limited' | NotBought['why'] }

/** The name of a gift that is being sent, for `useOperation`. */
export const giftOperation = (userId: number | string, gift: string): string => `gift ${userId} ${gift}`

const REFUSALS: Record<string, 'blocked' | 'limited'> = { gift_blocked: 'blocked', gift_self: 'blocked', message_from: 'limited' }

export async function sendGift(userId: number | string, gift: string, occasion?: Occasion): Promise<SendOutcome> {
  const { price, currency } = giftById(gift)!
  const bought = await buy({
    price,
    currency,
    path: `/users/${encodeURIComponent(userId)}/gift`,
    changes: ['gifts'],
    json: { gift, occasion },
    isValidResponse: (response) => (numberOf(fieldsOf(response).coins) ?? numberOf(fieldsOf(response).gems)) !== null,
    once: giftOperation(userId, gift),
  })
  // After a lost response, the gift may have been sent all the same.
  if (bought.ok || bought.why === 'unsure') void readUserGifts(Number(userId))
  if (bought.ok) {
    const wish = bought.response.wish === true
    if (wish) removeWish(Number(userId), gift)
    return { ok: true, wish }
  }
  const { why, error } = bought
  if (why === 'unsure') void loadSentGifts()
  return { ok: false, why: (error instanceof ApiError && REFUSALS[error.code ?? '']) || why }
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
    const response = await apiRequest('/me/gifts/wishes', { reads: [] })
    wishing.applyServerValues({ refs: readList<string>(fieldsOf(response).wishes, 'string') }, requestTimeOf(response))
    return true
  } catch (error) {
    rethrowBug(error)
    return false
  }
}

/** Shows the new list at once, and sends it as soon as possible. If the server refuses it, restores the old one and returns false. */
export async function saveWishes(wishes: string[]): Promise<boolean> {
  useGiftsStore.setState({ wishes })
  return (await wishing.send()) === null
}
