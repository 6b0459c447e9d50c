import { create, type StateCreator } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { runAtServerTime } from '#/core/clock/runAtServerTime'
import { serverNow } from '#/core/clock/serverClock'
import { retryUntilSuccess } from '#/core/net/connection/retry'
import { apiRequest, type WriteOptions } from '#/core/net/request/apiClient'
import { isRefusal } from '#/core/net/request/apiErrors'
import { dedupe } from '#/core/net/request/dedupe'
import { onResponseLost } from '#/core/net/request/requestOnce'
import { requestTimeOf } from '#/core/net/request/responseAge'
import { hasSession } from '#/core/session/tokens'
import { persisted } from '#/core/storage/persistedStore'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { orElse } from '#/lib/rethrowBug'
import { array, boolean, fields, nullable, number, object, string } from '#/lib/schema'
import { useProgressStore } from './level/progressStore'
import { onPurchaseEnded, type Price, waitingPrices } from './purchases'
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
const readStoredWallet = fields({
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

/**
 * The user's balances and items. The shown balances are the server's latest, less the prices of purchases that wait for a response, so that
 * nobody spends the same coins twice. They are too low while the response to a paid purchase is lost.
 */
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
    { name: 'kv.wallet', scope: 'firstAccount', version: 10, migrate, read: readStoredWallet, onRehydrate: (wallet) => wallet.roll() },
  ),
)

/** The balances by currency. Only the store and the server call gems `diamonds`. */
export const balancesOf = ({ coins, diamonds }: Pick<Balances, 'coins' | 'diamonds'>): Record<Price['currency'], number> => ({
  coin: coins,
  gem: diamonds,
})
export const useBalances = (): Record<Price['currency'], number> => useWalletStore(useShallow(balancesOf))

/**
 * Every screen reads `gold`, so it must change at the end of the membership, not only at the next start. The server is asked first, because
 * the membership may have been extended on another phone.
 */
const setGoldEnd = runAtServerTime(() => void syncWallet().finally(() => useWalletStore.getState().roll()))
const followGold = ({ gold, goldUntil }: WalletState) => setGoldEnd(gold ? goldUntil : null)
followGold(useWalletStore.getState())
useWalletStore.subscribe(followGold)

/** When a balance or the end of the membership last changed, by `performance.now()`. What was requested earlier is outdated. */
let changedAt = 0
useWalletStore.subscribe(({ coins, diamonds, goldUntil }, before) => {
  if (coins !== before.coins || diamonds !== before.diamonds || goldUntil !== before.goldUntil) changedAt = performance.now()
})

/** What a response says about the wallet. Null: nothing. */
export interface WalletSnapshot {
  coins: number | null
  diamonds: number | null
  xp: number | null
  gold_until: number | null
  boost_until: number | null
}

function parseWallet(response: unknown): WalletSnapshot {
  const { balances = response, wallet = balances } = fieldsOf(response)
  const { coins, diamonds, gems, xp, gold_until, boost_until } = fieldsOf(wallet)
  return {
    coins: numberOf(coins),
    diamonds: numberOf(diamonds ?? gems),
    xp: numberOf(xp),
    gold_until: numberOf(gold_until),
    boost_until: numberOf(boost_until),
  }
}

const withoutWaitingPrices = (balance: number, currency: Price['currency']) => Math.max(0, balance - waitingPrices(currency))

/** Shows the balances of a response. If they have changed since its request, they are read again instead. */
export function applyWalletDelta(response: unknown, requestedAt = requestTimeOf(response)): void {
  if (changedAt > requestedAt) return void syncUntilSuccess()
  const { coins, diamonds } = parseWallet(response)
  useWalletStore.setState({
    ...(coins !== null && { coins: withoutWaitingPrices(coins, 'coin') }),
    ...(diamonds !== null && { diamonds: withoutWaitingPrices(diamonds, 'gem') }),
  })
}

/**
 * The same for a response that may also have Gold, a boost and experience. `isWhole`: without `gold_until`, the Gold membership has ended.
 */
export function applyWalletSnapshot(response: unknown, requestedAt = requestTimeOf(response), isWhole = false): void {
  const { xp, gold_until, boost_until } = parseWallet(response)
  const isOutdated = changedAt > requestedAt
  const [wallet, progress] = [useWalletStore.getState(), useProgressStore.getState()]
  // Experience and a running boost only grow.
  if (xp !== null) progress.hydrate(isOutdated ? Math.max(xp, progress.xp) : xp)
  if (boost_until && boost_until > Math.max(serverNow(), wallet.boostUntil ?? 0)) wallet.setBoostUntil(boost_until)
  applyWalletDelta(response, requestedAt)
  if (isOutdated) return
  if (gold_until && gold_until > serverNow()) wallet.setGoldUntil(gold_until)
  else if (isWhole && wallet.gold) wallet.endGold()
}

/** Reloads the balances. Resolves to false if there was no response. Calls during a request share its result. */
export const syncWallet = dedupe(() => readWallet().catch(orElse(false)))

async function readWallet(): Promise<boolean> {
  const wallet = fieldsOf(await apiRequest('/me/wallet', { reads: [] }))
  if (numberOf(wallet.coins) === null) return false
  applyWalletSnapshot(wallet, requestTimeOf(wallet), true)
  return true
}

/** For balances that are known to be wrong. */
export const syncUntilSuccess = dedupe(() => retryUntilSuccess(() => !hasSession() || syncWallet.runAgain())).runAgain
onPurchaseEnded(({ price }) => {
  // The price no longer waits, and a response that was requested earlier may lack it.
  if (price) changedAt = performance.now()
  void syncUntilSuccess()
})
onResponseLost(syncUntilSuccess)

/** The codes are `insufficient_balance`, `insufficient_gems`, `insufficient`, `wheel_short` and `coins`. */
export const isTooExpensive = (error: unknown): boolean => isRefusal(error) && /^insufficient|^wheel_short$|^coins$/.test(error.code ?? '')

/**
 * `apiRequest` for whatever earns or exchanges coins or gems; to spend them, use `buy`. The shown balances follow by themselves, whatever the
 * result. If it was too expensive, they are up to date when this rejects.
 */
export async function requestPayment(path: string, options: WriteOptions): Promise<unknown> {
  try {
    const response = await apiRequest(path, options)
    applyWalletSnapshot(response)
    return response
  } catch (error) {
    if (isTooExpensive(error)) await syncWallet.runAgain()
    // It may have been paid although there was no response.
    else void syncUntilSuccess()
    throw error
  }
}
