import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { apiRequest, isRefusal, newOperation } from '#/core/net/apiClient'
import { dedupe } from '#/core/net/dedupe'
import { type Failure, failureOf, isTemporary } from '#/core/net/failure'
import { retryUntilSuccess } from '#/core/net/retry'
import { currentAccountId } from '#/core/session/sessionStore'
import { hasSession } from '#/core/session/tokens'
import { perUserMemory } from '#/core/storage/persistedStore'
import { newId } from '#/lib/newId'
import { fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { MINUTE, SECOND } from '#/lib/time'
import { grantRewards } from '../grantRewards'
import type { Reward, RewardKind } from '../reward'
import { applyWalletSnapshot, syncWallet, useWalletStore, type WalletSnapshot } from '../walletStore'
import { refreshAchievements } from '../watchActions'
import { type ChestOpening, recordChestOpening, toChestOpening, useChestStore } from './chests'
import { parseCoupon, useCouponStore } from './coupons'
import {
  MAX_SPINS,
  type OpenSpin,
  parseWinners,
  type SpinRecord,
  type SpinResult,
  type SpinSource,
  spinPrice,
  useWheelStore,
  videoSpinsLeft,
} from './wheelStore'
import {
  applyChestTable,
  applyWheelTable,
  clampStake,
  localTables,
  rollSocket,
  type Socket,
  socketAt,
  socketPrize,
  spinGemCost,
} from './wheelTables'

const { getState: wheel, setState: setWheel } = useWheelStore

/** The result of a spin whose wheel has stopped. */
export interface Landed {
  level: number
  socket: number
  paid: Reward
  /** The id and time of a spin drawn by the server. */
  spinId?: string
  at?: number
  /** Adds the prize to the shown balances. Called when the user collects it, so that they see the balances grow. */
  count?: () => void
}

/** Pays for a spin and draws its prize on this device. Returns null if there aren't enough gems. */
export function localSpin(stake: number): Socket | null {
  const level = clampStake(stake)
  const wallet = useWalletStore.getState()
  const price = spinPrice(level, wheel(), wallet)
  if (price.kind === 'blocked' || (price.kind === 'gem' && !wallet.spendDiamonds(price.gems))) return null
  const socket = rollSocket(undefined, localTables())
  setWheel(({ freeUsed, history }) => ({
    freeUsed: freeUsed + (price.kind === 'free' ? 1 : 0),
    pending: { level, socket: socket.at },
    history: [{ at: serverNow(), level, socket: socket.at }, ...history].slice(0, MAX_SPINS),
  }))
  return socket
}

/** Grants the prize of a spin that was drawn on this device. */
export function payLocalSocket(level: number, socket: Socket): Reward {
  const prize = socketPrize(socket, level)
  setWheel({ pending: null })
  grantRewards([prize])
  const { last: opening } = useChestStore.getState()
  if (prize.kind === 'box' && opening)
    setWheel(({ history: [newest, ...rest] }) => ({ history: newest ? [{ ...newest, opening }, ...rest] : [] }))
  return prize
}

/** Grants the prize of a spin that was interrupted while the wheel was spinning. */
export function settlePendingSpin(): Landed | null {
  const { pending } = wheel()
  if (!pending) return null
  const { level, result } = pending
  // Its balances may be outdated.
  if (result) return landSpin({ ...result, wallet: null })
  const socket = socketAt(pending.socket)
  // If the user has signed in meanwhile, the account's balances don't include this spin.
  if (socket && !hasSession()) return { level, socket: socket.at, paid: payLocalSocket(level, socket) }
  setWheel({ pending: null })
  return null
}

/** Adds a free spin for a watched video. Returns false if today's are used up. */
export function takeLocalVideoSpin(): boolean {
  if (videoSpinsLeft(wheel()) <= 0) return false
  setWheel(({ videoUsed, freeUsed }) => ({ videoUsed: videoUsed + 1, freeUsed: Math.max(0, freeUsed - 1) }))
  return true
}

/** 24 random hexadecimal digits, which the server includes in its draw. */
export function clientSeed(): string {
  const bytes = new Uint8Array(12)
  globalThis.crypto?.getRandomValues?.(bytes)
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')
}

const KINDS: readonly RewardKind[] = ['coin', 'gem', 'xp', 'boost', 'goldDays', 'box', 'promo']

function readReward(value: unknown): Reward | undefined {
  const { kind, amount, ref } = fieldsOf(value)
  const known = KINDS.find((one) => one === kind)
  return known && { kind: known, amount: numberOf(amount) ?? undefined, ref: textOf(ref) ?? undefined }
}

function readRecord(value: unknown): SpinRecord {
  const { id, at, level, socket, payout, coupon, opening } = fieldsOf(value)
  return {
    id: id == null ? undefined : String(id),
    at: numberOf(at) ?? 0,
    level: numberOf(level) ?? 0,
    socket: numberOf(socket) ?? -1,
    paid: readReward(payout),
    coupon: parseCoupon(coupon) ?? undefined,
    opening: toChestOpening(opening) ?? undefined,
  }
}

function readSpin(response: unknown, requestedAt: number): SpinResult | null {
  const { spin, payout, coupon, opening, upgradable, wallet } = fieldsOf(response)
  const record = readRecord({ ...fieldsOf(spin), payout, coupon, opening })
  const { id, paid } = record
  if (!id || !paid || !socketAt(record.socket)) return null
  return { ...record, id, paid, kind: String(fieldsOf(spin).kind), upgradable, wallet: fieldsOf(wallet) as WalletSnapshot, requestedAt }
}

/** The server may record a spin this much later than its request, or earlier if the clocks differ. */
const AROUND_MS = 3 * SECOND

/** Finds a spin that got no response in the list of spins, the newest first. Another phone may have spun at other times. */
function foundIn(spins: readonly SpinRecord[], { level, before, tries }: OpenSpin): SpinResult | null {
  const known = spins.findIndex(({ id }) => id === before)
  const later = spins.slice(0, known < 0 ? 1 : known)
  const isOwn = (at: number) => tries.some((tried) => at > tried - AROUND_MS && at < tried + MAX_WAIT_MS + AROUND_MS)
  const spin = later.findLast((one) => one.level === level && isOwn(one.at))
  const { id, paid } = spin ?? {}
  if (!spin || !id || !paid || !socketAt(spin.socket)) return null
  return { ...spin, id, paid, kind: '', upgradable: id, wallet: null, requestedAt: 0 }
}

/**
 * Loads the wheel: its tables, and the user's day, spins and coupons. Resolves to false if there was no response. Calls during a request
 * share its result.
 */
export const syncWheel = dedupe(readWheel)

/** Finds out whether a spin was made. Offline, it retries as soon as the connection is back. */
const findOut = dedupe(() => retryUntilSuccess(syncWheel))

/** A spin that isn't in the server's list after this time never reached it. */
export const LOST_MS = MINUTE

const memory = perUserMemory(() => ({
  /** The running request of a spin. */
  spinning: null as Promise<unknown> | null,
  /** The operation of the open spin. */
  operation: newOperation(),
  /** The spin whose prize is shown but not yet included in the balances. */
  uncounted: null as string | null,
  /** The server has sent its tables since the app started, so the prices are right. */
  isRead: false,
}))

async function readWheel(): Promise<boolean> {
  const requestedAt = performance.now()
  const response = fieldsOf(await apiRequest('/wheel').catch(() => null))
  const { spinning } = memory()
  const { open } = wheel()
  if (spinning) {
    await spinning
    return readWheel()
  }
  const { table, day, free_used, video_used, resets_at, upgrades_left, upgradable, history, coupons, wallet } = response
  if (!textOf(day)) return false
  memory().isRead = true
  applyWheelTable(table)
  applyChestTable(fieldsOf(table).chests)
  const made = optionalList(history, (spin) => (spin.kind === 'upgrade' ? null : readRecord(spin)))
  const found = open && foundIn(made, open)
  wheel().hydrate({
    day: textOf(day) ?? '',
    freeUsed: numberOf(free_used) ?? 0,
    videoUsed: numberOf(video_used) ?? 0,
    resetsAt: numberOf(resets_at),
    upgradesLeft: numberOf(upgrades_left) ?? 0,
    upgradable,
    history: made,
  })
  useCouponStore.getState().hydrate(optionalList(coupons, 'object'))
  if (open && !found && elapsedSince(open.at) > LOST_MS) setWheel({ open: null })
  if (found) {
    // The open spin is done, and its result waits to be shown.
    settle(open)
    setWheel({ pending: { level: found.level, socket: found.socket, result: found } })
  }
  // The balances must not reveal the result of a spinning wheel or a closed chest. They change when the user collects the prize.
  if (!wheel().pending && !memory().uncounted) applyWalletSnapshot(wallet as WalletSnapshot, requestedAt)
  return true
}

type SpinOutcome =
  | { ok: true; result: SpinResult; socket: Socket }
  | { ok: false; why: 'short'; short: number }
  /** `unsure`: there was no response, and the spin may have been made and paid. A retry repeats the same spin. */
  /** `unasked`: the state of the free spin couldn't be loaded, so no spin was requested. */
  /** `spent`: the spin was offered as free, but another phone has made the free spin since. */
  /** `price`: the button has named another price than the server's. */
  /** `made`: the spin was made, but this version of the app doesn't know its prize. */
  | { ok: false; why: 'unsure' | 'spent' | 'price' | 'made' | 'cap' | 'video' | 'unasked' | Failure }

/** Timeout in ms, so that the user learns about a missing response. */
const MAX_WAIT_MS = 12 * SECOND

function settle({ source }: OpenSpin): void {
  setWheel({ open: null, ...(source === 'video' && { earned: false }) })
}

/** A spin without a response is repeated first, whatever the next tap requests, because it may already be paid. */
async function askForSpin(wanted: Pick<OpenSpin, 'level' | 'source' | 'key'>): Promise<unknown> {
  const now = serverNow()
  const begun = wheel().open ?? { ...wanted, at: now, tries: [], seed: clientSeed(), before: wheel().history[0]?.id ?? null }
  const spin = { ...begun, tries: [...begun.tries, now] }
  setWheel({ open: spin, stake: spin.level })
  try {
    const json = { level: spin.level, source: spin.source, client_seed: spin.seed }
    const response = await apiRequest('/wheel/spin', {
      method: 'POST',
      json,
      once: memory().operation,
      idempotencyKey: spin.key,
      timeout: MAX_WAIT_MS,
      // Also true for a spin that stopped at a socket unknown to this version of the app.
      isValidResponse: (response) => !!readRecord(fieldsOf(response).spin).id,
    })
    settle(spin)
    return response
  } catch (error) {
    if (isRefusal(error)) settle(spin)
    throw error
  }
}

const isOffline = () => globalThis.navigator?.onLine === false
const withoutAnswer = () => (wheel().open ? 'unsure' : isOffline() ? 'offline' : 'unasked')

/**
 * The same on all of the user's phones. If two of them request the free spin at the same time, they get one spin, and no second one is
 * charged.
 */
const freeKey = () => encodeURIComponent(['free', currentAccountId(), wheel().day, wheel().freeUsed].join('-'))

/** Lets the server draw and pay a spin. The result is applied when the wheel has stopped. */
export async function spinWheel(level: number, source: SpinSource = 'wallet'): Promise<SpinOutcome> {
  const isFree = () => source === 'wallet' && spinPrice(level, wheel(), useWalletStore.getState()).kind === 'free'
  let key = newId()
  // A spin without a response is repeated with its own key.
  if (isFree() && !wheel().open) {
    // The server would charge gems if the free spin has already been made, or if it came with a Gold membership that has ended.
    const [isKnown] = await Promise.all([syncWheel.afresh(), useWalletStore.getState().gold && syncWallet.afresh()])
    if (!isKnown) return { ok: false, why: withoutAnswer() }
    if (!isFree()) return { ok: false, why: 'spent' }
    key = freeKey()
  } else if (source === 'wallet' && !wheel().open && !memory().isRead) {
    const shown = spinGemCost(level)
    if (!(await syncWheel.afresh())) return { ok: false, why: withoutAnswer() }
    if (spinGemCost(level) !== shown) return { ok: false, why: 'price' }
  }
  const answer = askServer({ level, source, key })
  const userMemory = memory()
  userMemory.spinning = answer
  await answer
  userMemory.spinning = null
  return answer
}

async function askServer(wanted: Pick<OpenSpin, 'level' | 'source' | 'key'>): Promise<SpinOutcome> {
  const requestedAt = performance.now()
  // Offline and without an open spin, nothing has been sent.
  const isStuck = !wheel().open && isOffline()
  if (isStuck) return { ok: false, why: 'offline' }
  try {
    const result = readSpin(await askForSpin(wanted), requestedAt)
    const socket = result && socketAt(result.socket)
    if (!socket) {
      void syncWheel()
      return { ok: false, why: 'made' }
    }
    wheel().noteSpin(result)
    return { ok: true, result, socket }
  } catch (error) {
    if (!isRefusal(error)) {
      void findOut()
      return { ok: false, why: 'unsure' }
    }
    const { code, body } = error
    if (code === 'wheel_short') return { ok: false, why: 'short', short: numberOf(fieldsOf(body).short) ?? 0 }
    if (code === 'wheel_daily_cap') return { ok: false, why: 'cap' }
    if (code === 'wheel_video_cap' || code === 'wheel_video_rung') return { ok: false, why: 'video' }
    void syncWheel()
    return { ok: false, why: failureOf(error) }
  }
}

/** Adds the result of a server's spin to the lists. Calling `count` of the returned object adds it to the balances. */
export function landSpin({ opening, coupon, wallet, requestedAt, ...spin }: SpinResult): Landed {
  setWheel({ pending: null })
  memory().uncounted = spin.id
  if (opening) recordChestOpening(opening)
  if (coupon) useCouponStore.getState().hydrate([coupon], { merge: true })
  else if (opening?.prize.kind === 'promo') void syncWheel()
  const purse = () => `${useWalletStore.getState().coins} ${useWalletStore.getState().diamonds}`
  const before = purse()
  let isCounted = false
  function count(): void {
    if (isCounted) return
    isCounted = true
    if (memory().uncounted === spin.id) memory().uncounted = null
    // The balances may have changed since.
    if (wallet && before === purse()) applyWalletSnapshot(wallet, requestedAt)
    else void syncWallet()
    // Not right after the request, because reloading the missions also updates the balances, which would reveal the result while the wheel
    // is spinning.
    refreshAchievements(['wheel.spin', 'wheel.jackpot'])
  }
  const { id, level, socket, paid, at } = spin
  return { level, socket, paid, spinId: id, at, count }
}

/** Adds the result of a server's spin to the lists and the balances at once. */
export const applySpinResult = (result: SpinResult): void => landSpin(result).count?.()

type UpgradeOutcome = { ok: true; opening: ChestOpening } | { ok: false; why: 'late' | 'used' | 'cap' | Failure }

const UPGRADE_REFUSALS: Record<string, 'late' | 'used' | 'cap'> = {
  wheel_upgrade_late: 'late',
  wheel_upgraded: 'used',
  wheel_not_upgradable: 'used',
  wheel_upgrade_cap: 'cap',
}

/** Turns the coins of a spin into a chest. */
export async function upgradeSpin(id: string): Promise<UpgradeOutcome> {
  const requestedAt = performance.now()
  try {
    const isValidResponse = (response: unknown) => !!fieldsOf(response).opening
    const response = fieldsOf(
      await apiRequest(`/wheel/spins/${encodeURIComponent(id)}/upgrade`, { method: 'POST', once: 'ever', isValidResponse }),
    )
    const opening = toChestOpening(response.opening)
    if (opening) recordChestOpening(opening)
    if (response.coupon) useCouponStore.getState().hydrate([response.coupon], { merge: true })
    applyWalletSnapshot(response.wallet as WalletSnapshot, requestedAt)
    void syncWheel()
    return opening ? { ok: true, opening } : { ok: false, why: 'refused' }
  } catch (error) {
    if (!isRefusal(error)) {
      // The chest's contents may already be paid.
      void syncWallet()
      return { ok: false, why: failureOf(error) }
    }
    void syncWheel()
    return { ok: false, why: UPGRADE_REFUSALS[error.code ?? ''] ?? failureOf(error) }
  }
}

/** Requests the chest again if the user left before it arrived. It shows as soon as there is a response. */
export const findChest = (id: string): Promise<boolean> =>
  retryUntilSuccess(async () => {
    const outcome = await upgradeSpin(id)
    return outcome.ok || !isTemporary(outcome.why)
  })

export async function loadWheelWinners(): Promise<boolean> {
  const response = await apiRequest('/wheel/winners').catch(() => null)
  if (response) wheel().setWinners(parseWinners(fieldsOf(response).data))
  return !!response
}
