import { create, type StateCreator } from 'zustand'
import { runAtServerTime } from '#/core/clock/runAtServerTime'
import { serverNow } from '#/core/clock/serverClock'
import { apiRequest, isRefusal, type WriteOptions } from '#/core/net/apiClient'
import { dedupe } from '#/core/net/dedupe'
import { onResponseLost } from '#/core/net/requestOnce'
import { retryUntilSuccess } from '#/core/net/retry'
import { isSessionEnded } from '#/core/session/sessionChange'
import { hasSession } from '#/core/session/tokens'
import { persisted } from '#/core/storage/persistedStore'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { array, boolean, fields, nullable, number, object, string } from '#/lib/schema'
import { useProgressStore } from './level/progressStore'
import { onPurchasesEnded, type Price, pendingPurchases } from './purchases'
import { type Balances, balancesSlice } from './wallet/balancesSlice'
import { type Cards, cardsSlice, newWindow } from './wallet/cardsSlice'
import { endedGold, type Gold, goldSlice } from './wallet/goldSlice'
import { type Items, itemsSlice } from './wallet/itemsSlice'

export interface WalletState extends Balances, Cards, Gold, Items {
  /** Starts a new card window and ends gold membership when their time has come. */
  roll: () => void
}
/** The part of the store for one subject. It can use the whole store. */
export type WalletSlice<Part> = StateCreator<WalletState, [], [], Part>

function migrate(stored: Record<string, unknown>, version: number): Partial<WalletState> {
  const { credit: _, ...wallet } = stored
  const blank: Partial<WalletState> = {}
  if (version < 2) Object.assign(blank, { used: 0, extra: 0, videos: 0, refillAt: null })
  if (version < 3) blank.goldUntil = null
  if (version < 5) blank.boostUntil = null
  if (version < 9) blank.boostFrom = null
  return { ...wallet, ...blank }
}

const ids = array(string)
const soundWallet = fields({
  refillAt: nullable(number),
  quota: nullable(
    object({
      limit: number,
      used: number,
      extra: number,
      remaining: nullable(number),
      resets_at: number,
      window_minutes: number,
      unlimited: boolean,
    }),
  ),
  goldUntil: nullable(number),
  boostUntil: nullable(number),
  boostFrom: nullable(number),
  boards: ids,
  dice: ids,
  pawns: ids,
  avatars: ids,
})

/** The user's balances and items. Balances from the server replace the local ones. */
export const useWalletStore = create<WalletState>()(
  persisted(
    (set, get, store) => ({
      ...balancesSlice(set, get, store),
      ...cardsSlice(set, get, store),
      ...goldSlice(set, get, store),
      ...itemsSlice(set, get, store),
      roll: () => {
        const now = serverNow()
        const change = { ...newWindow(get(), now), ...endedGold(get(), now) }
        if (Object.keys(change).length) set(change)
      },
    }),
    { name: 'kv.wallet', scope: 'firstAccount', version: 10, migrate, read: soundWallet, onRehydrate: (wallet) => wallet.roll() },
  ),
)

/**
 * Every screen reads `gold`, so it must change at the end of the membership, not only at the next start. The server is asked first, because
 * the membership may have been extended on another phone.
 */
const setGoldEnd = runAtServerTime(() => void syncWallet().finally(() => useWalletStore.getState().roll()))
const followGold = ({ gold, goldUntil }: WalletState) => setGoldEnd(gold ? goldUntil : null)
followGold(useWalletStore.getState())
useWalletStore.subscribe(followGold)

/** When a balance or the end of the membership last changed, by `performance.now()`. */
let changedAt = 0
useWalletStore.subscribe(({ coins, diamonds, goldUntil }, before) => {
  if (coins !== before.coins || diamonds !== before.diamonds || goldUntil !== before.goldUntil) changedAt = performance.now()
})

/**
 * What is left of a server's balance after the purchases that still wait for a response. The server may have charged for one of them
 * already: then too little shows until its response arrives, but never too much.
 */
function afterPurchases(balance: number, currency: Price['currency']): number {
  const prices = pendingPurchases().map((purchase) => (purchase.currency === currency ? (purchase.price ?? 0) : 0))
  return prices.reduce((left, price) => Math.max(0, left - price), balance)
}

/** Shows the server's balances, as far as the response has them. */
export function applyWalletDelta(balances: unknown): void {
  const response = fieldsOf(balances)
  const [coins, gems] = [numberOf(response.coins), numberOf(response.diamonds ?? response.gems)]
  useWalletStore.setState({
    ...(coins !== null && { coins: afterPurchases(coins, 'coin') }),
    ...(gems !== null && { diamonds: afterPurchases(gems, 'gem') }),
  })
}

/**
 * The same for a response that may also have Gold, a boost and experience. `requestedAt` (`performance.now()`): when it was requested. If the
 * balances have changed since, they are read again instead. `isWhole`: without `gold_until`, the Gold membership has ended.
 */
export function applyWalletSnapshot(response: unknown, requestedAt = performance.now(), isWhole = false): void {
  const { wallet = response } = fieldsOf(response)
  const { xp, gold_until, boost_until } = fieldsOf(wallet)
  const [goldUntil, boostUntil] = [numberOf(gold_until) ?? 0, numberOf(boost_until) ?? 0]
  if (numberOf(xp) !== null) useProgressStore.getState().hydrate(xp as number)
  if (changedAt > requestedAt) return void syncUntilSuccess()
  applyWalletDelta(wallet)
  const current = useWalletStore.getState()
  if (goldUntil > serverNow()) current.setGoldUntil(goldUntil)
  else if (isWhole && current.gold) current.endGold()
  if (boostUntil > serverNow() && boostUntil !== current.boostUntil) current.setBoostUntil(boostUntil)
}

/** Reloads the balances. Resolves to false if there was no response. Calls during a request share its result. */
export const syncWallet = dedupe(() => readWallet().catch(() => false))

async function readWallet(): Promise<boolean> {
  const requestedAt = performance.now()
  const wallet = fieldsOf(await apiRequest('/me/wallet'))
  if (numberOf(wallet.coins) === null) return false
  applyWalletSnapshot(wallet, requestedAt, true)
  return true
}

/** For balances that are known to be wrong. */
const syncUntilSuccess = dedupe(() => retryUntilSuccess(() => !hasSession() || syncWallet.runAgain())).runAgain
onPurchasesEnded(syncUntilSuccess)
onResponseLost(syncUntilSuccess)

/**
 * `apiRequest` for whatever costs or earns coins or gems. The shown balances follow by themselves, whatever the result. If the server
 * refuses, they are up to date when this rejects, so that the caller can say how much is missing.
 */
export async function requestPayment(path: string, options: WriteOptions): Promise<unknown> {
  const requestedAt = performance.now()
  try {
    const response = await apiRequest(path, options)
    applyWalletSnapshot(response, requestedAt)
    return response
  } catch (error) {
    if (isRefusal(error)) await syncWallet.runAgain()
    // It may have been paid all the same.
    else if (!isSessionEnded(error)) void syncUntilSuccess()
    throw error
  }
}
