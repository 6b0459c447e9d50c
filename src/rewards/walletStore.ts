import { create, type StateCreator } from 'zustand'
import { runAtServerTime } from '#/core/clock/runAtServerTime'
import { serverNow } from '#/core/clock/serverClock'
import { apiRequest } from '#/core/net/apiClient'
import { dedupe } from '#/core/net/dedupe'
import { hasSession } from '#/core/session/tokens'
import { persisted, perUserMemory } from '#/core/storage/persistedStore'
import { fieldsOf } from '#/lib/readFields'
import { array, boolean, fields, nullable, number, object, string } from '#/lib/schema'
import { pause, SECOND } from '#/lib/time'
import { useProgressStore } from './level/progressStore'
import { isOutdated, minusPendingPurchases, noteBalances, type Price, provideBalances } from './purchases'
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
const setGoldEnd = runAtServerTime(() => void refreshBalances().finally(() => useWalletStore.getState().roll()))
const followGold = ({ gold, goldUntil }: WalletState) => setGoldEnd(gold ? goldUntil : null)
followGold(useWalletStore.getState())
useWalletStore.subscribe(followGold)

const memory = perUserMemory(() => ({
  /** Whether the balances come from the server, now or before a restart, instead of from the defaults. */
  isHeard: useWalletStore.getState().coins > 0,
  /** When the end of the membership last changed, by `performance.now()`. */
  goldAt: 0,
}))
useWalletStore.subscribe(({ coins, goldUntil }, before) => {
  if (goldUntil && goldUntil !== before.goldUntil) memory().goldAt = performance.now()
  // A balance of 0 may also be the reset after another user has signed out.
  if (coins && coins !== before.coins) memory().isHeard = true
})

/** Without a response for this time, the last known balances count. */
const MAX_DOUBT_MS = 4 * SECOND

/**
 * Reloads the balances before the user is told that they are too low, because they may have grown on another phone. Returns false if they
 * are unknown. Screens call `canPay` or `useMissing`.
 */
export async function refreshBalances(): Promise<boolean> {
  return !hasSession() || (await Promise.race([syncWallet(), pause(MAX_DOUBT_MS)])) || memory().isHeard
}

/**
 * Applies the balances of a response, and subtracts the prices of waiting purchases. `requestedAt`: when it was requested, by
 * `performance.now()`. Returns false if the wallet has newer data. The balances are then reloaded automatically.
 */
export function applyWalletDelta(
  balances: { diamonds?: number | null; coins?: number | null } | null | undefined,
  requestedAt: number,
): boolean {
  const current = useWalletStore.getState()
  const balance = (serverValue: unknown, shown: number, currency: Price['currency']) =>
    Number.isFinite(serverValue) ? minusPendingPurchases(serverValue as number, shown, currency) : shown
  const updated = { diamonds: balance(balances?.diamonds, current.diamonds, 'gem'), coins: balance(balances?.coins, current.coins, 'coin') }
  if (isOutdated(requestedAt)) {
    // If two responses overlapped, either may be the older one.
    const isSame = updated.diamonds === current.diamonds && updated.coins === current.coins
    if (!isSame) void syncWallet.afresh()
    return isSame
  }
  if (Number.isFinite(balances?.coins)) memory().isHeard = true
  if (balances) noteBalances()
  useWalletStore.setState(updated)
  return true
}

/** An earlier request doesn't end or shorten a membership that has begun or was extended since. */
function applyGold(until: number | null | undefined, requestedAt: number, canEnd: boolean): void {
  const { gold, goldUntil, setGoldUntil, endGold } = useWalletStore.getState()
  const isNewest = requestedAt >= memory().goldAt
  if (until && until > serverNow()) {
    if (isNewest || until > (goldUntil ?? 0)) setGoldUntil(until)
  } else if (gold && canEnd && isNewest) endGold()
}

/** Experience never decreases, so the higher value is the newer one. */
function applyXp(xp: number | null | undefined, isLatest: boolean): void {
  const { xp: currentXp, hydrate } = useProgressStore.getState()
  if (Number.isFinite(xp)) hydrate(isLatest ? (xp as number) : Math.max(currentXp, xp as number))
}

/** The wallet data in responses about missions, the wheel, rewards and games. */
export interface WalletSnapshot {
  diamonds?: number | null
  coins?: number | null
  gold_until?: number | null
  xp?: number | null
}

/** Returns the same as `applyWalletDelta`. `isWhole`: without `gold_until` in the response, the Gold membership has ended. */
export function applyWalletSnapshot(snapshot: WalletSnapshot | null | undefined, requestedAt: number, isWhole = false): boolean {
  if (!snapshot) return true
  const isLatest = applyWalletDelta(snapshot, requestedAt)
  applyGold(snapshot.gold_until, requestedAt, isWhole)
  applyXp(snapshot.xp, isLatest)
  return isLatest
}

/**
 * The current state of an account on the server. Null means that the server sent no value, except for `gold_until`, where it means that
 * gold membership has ended.
 */
export interface Holdings extends WalletSnapshot {
  boost_until?: number | null
}

export function applyHoldings({ boost_until, ...wallet }: Holdings, requestedAt: number): void {
  const { boostUntil, setBoostUntil } = useWalletStore.getState()
  applyWalletSnapshot(wallet, requestedAt, true)
  if (boost_until && boost_until > serverNow() && boost_until !== boostUntil) setBoostUntil(boost_until)
}

/** Reloads the balances. Resolves to false if there was no response. Calls during a request share its result. */
export const syncWallet = dedupe(() => readWallet().catch(() => false))
provideBalances(syncWallet.afresh)

async function readWallet(): Promise<boolean> {
  const requestedAt = performance.now()
  const wallet = fieldsOf(await apiRequest('/me/wallet')) as WalletSnapshot
  if (!Number.isFinite(wallet.coins)) return false
  applyHoldings(wallet, requestedAt)
  return true
}
