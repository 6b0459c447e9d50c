import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { retryUntilSuccess } from '#/core/net/connection/retry'
import { apiRequest } from '#/core/net/request/apiClient'
import { ApiError, isRefusal } from '#/core/net/request/apiErrors'
import { dedupe } from '#/core/net/request/dedupe'
import { type Failure, failureOf, isTemporary } from '#/core/net/request/failure'
import { currentAccountId } from '#/core/session/sessionStore'
import { orLocal } from '#/core/session/withoutAccount'
import { perUserMemory } from '#/core/storage/persistedStore'
import { newId } from '#/lib/newId'
import { fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { rethrowBug } from '#/lib/rethrowBug'
import { MINUTE, SECOND } from '#/lib/time'
import { refreshAchievements } from '../refreshAchievements'
import type { Reward, RewardKind } from '../reward'
import { applyWalletSnapshot, requestPayment, syncWallet, useWalletStore } from '../walletStore'
import { type ChestOpening, recordChestOpening, toChestOpening } from './chests'
import { parseCoupon, useCouponStore } from './coupons'
import { landLocalSpin, spinLocally, takeLocalVideoSpin, upgradeLocally } from './localWheel'
import { type OpenSpin, parseWinners, type SpinRecord, type SpinResult, type SpinSource, spinPrice, useWheelStore } from './wheelStore'
import { applyChestTable, applyWheelTable, type Socket, socketAt, spinGemCost } from './wheelTables'

const { getState: wheel, setState: setWheel } = useWheelStore

/** The result of a spin whose wheel has stopped. */
export interface Landed {
  level: number
  socket: number
  paid: Reward
  /** The id and time of a spin drawn by the server. */
  spinId?: string
  at?: number
}

/** Returns the spin whose wheel has stopped, perhaps while the user was elsewhere, and grants its prize. Null if there is none. */
export function applySpinResult(): Landed | null {
  const { pending } = wheel()
  if (!pending) return null
  setWheel({ pending: null })
  return pending.result ? landSpin(pending.result) : landLocalSpin(pending)
}

/** 24 random hexadecimal digits, which the server includes in its draw. */
function clientSeed(): string {
  const bytes = new Uint8Array(12)
  globalThis.crypto?.getRandomValues?.(bytes)
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')
}

const KINDS: readonly RewardKind[] = ['coin', 'gem', 'xp', 'boost', 'goldDays', 'box', 'promo']

function readReward(value: unknown): Reward | undefined {
  const { kind, amount, ref } = fieldsOf(value)
  const known = KINDS.find((rewardKind) => rewardKind === kind)
  return known && { kind: known, amount: numberOf(amount) ?? undefined, ref: textOf(ref) ?? undefined }
}

function readRecord(value: unknown): SpinRecord {
  const { id, kind, at, level, socket, payout, coupon, opening } = fieldsOf(value)
  return {
    id: id == null ? undefined : String(id),
    kind: textOf(kind) ?? undefined,
    at: numberOf(at) ?? 0,
    level: numberOf(level) ?? 0,
    socket: numberOf(socket) ?? -1,
    paid: readReward(payout),
    coupon: parseCoupon(coupon) ?? undefined,
    opening: toChestOpening(opening) ?? undefined,
  }
}

function readSpin(response: unknown): SpinResult | null {
  const { spin, payout, coupon, opening, upgradable } = fieldsOf(response)
  const record = readRecord({ ...fieldsOf(spin), payout, coupon, opening })
  const { id, paid } = record
  if (!id || !paid || !socketAt(record.socket)) return null
  return { ...record, id, paid, upgradable }
}

/** Whether the server has sent its tables since the app started, so that the prices are right. */
const memory = perUserMemory(() => ({ isRead: false }))

/**
 * Loads the wheel: its tables, the balances, and the user's day, spins and coupons. Resolves to false if there was no response. Calls during a
 * request share its result.
 */
export const syncWheel = dedupe(orLocal(readWheel, async () => true))

async function readWheel(): Promise<boolean> {
  wheel().roll()
  const response = fieldsOf(await apiRequest('/wheel', { reads: ['wheel'] }).catch(() => null))
  const { table, day, free_used, video_used, resets_at, upgrades_left, upgradable, history, coupons } = response
  if (!textOf(day)) return false
  memory().isRead = true
  applyWheelTable(table)
  applyChestTable(fieldsOf(table).chests)
  const spins = optionalList(history, (spin) => (spin.kind === 'upgrade' ? null : readRecord(spin)))
  wheel().hydrate({
    day: textOf(day) ?? '',
    freeUsed: numberOf(free_used) ?? 0,
    videoUsed: numberOf(video_used) ?? 0,
    resetsAt: numberOf(resets_at),
    upgradesLeft: numberOf(upgrades_left) ?? 0,
    upgradable,
    history: spins,
  })
  useCouponStore.getState().hydrate(optionalList(coupons, 'object'))
  applyWalletSnapshot(response)
  const { open } = wheel()
  if (open?.status === 'unsure') settleOpenSpin(open, spins, upgradable)
  return true
}

const endSpin = ({ source }: OpenSpin) => setWheel({ open: null, ...(source === 'video' && { earned: false }) })

/** A spin that isn't in the server's list after this time has never arrived. */
const LOST_MS = MINUTE

/**
 * Looks for the spin without a response in the server's list, so that the wheel shows its prize. It isn't requested again, because that could
 * buy it without a tap.
 */
function settleOpenSpin(open: OpenSpin, spins: readonly SpinRecord[], upgradable: unknown): void {
  // The user may have made other spins on another phone.
  const spin = spins.findLast(
    ({ at, level, kind }) => at > open.after && level === open.level && (kind === 'video') === (open.source === 'video'),
  )
  if (!spin) {
    if (elapsedSince(open.at) > LOST_MS) setWheel({ open: null })
    else void followOpenSpin()
    return
  }
  endSpin(open)
  const { id, paid } = spin
  if (id && paid) wheel().noteSpin({ ...spin, id, paid, upgradable })
}

/** Reads the wheel until it shows whether the open spin was made. */
const followOpenSpin = dedupe(() => retryUntilSuccess(async () => (await syncWheel()) && !wheel().open))

export type SpinOutcome =
  | { ok: true; result: SpinRecord & { id: string }; socket: Socket }
  | { ok: false; why: 'short'; short: number }
  /** `unsure`: there was no response, and the spin may have been made and paid. A retry repeats the same spin. */
  /** `unasked`: the state of the free spin couldn't be loaded, so no spin was requested. */
  /** `spent`: the spin was offered as free, but another phone has made the free spin since. */
  /** `price`: the button has named another price than the server's. */
  /** `made`: the spin was made, but this version of the app doesn't know its prize. */
  | { ok: false; why: 'unsure' | 'spent' | 'price' | 'made' | 'cap' | 'video' | 'unasked' | Failure }

/** The price of the next spin in gems. */
const priceOf = (level: number) => (spinPrice(level, wheel(), useWalletStore.getState()).kind === 'free' ? 0 : spinGemCost(level))

/** Why a spin may not be requested: the server would charge another price than the one on the button, or its price can't be loaded. */
async function checkPrice(level: number): Promise<'spent' | 'price' | 'unasked' | null> {
  const shown = priceOf(level)
  if (shown > 0 && memory().isRead) return null
  // The free spin may have come with a Gold membership that has ended.
  const [isRead] = await Promise.all([syncWheel.runAgain(), useWalletStore.getState().gold && syncWallet.runAgain()])
  if (!isRead) return 'unasked'
  if (priceOf(level) === shown) return null
  return shown === 0 ? 'spent' : 'price'
}

/**
 * The same on all of the user's phones. If two of them request the free spin at the same time, they get one spin, and no second one is
 * charged.
 */
const freeKey = () => encodeURIComponent(['free', currentAccountId(), wheel().day, wheel().freeUsed].join('-'))

/** How far the phone's estimate of the server's time may be off. */
const CLOCK_ERROR_MS = 10 * SECOND

const isOffline = () => globalThis.navigator?.onLine === false

/** Lets the server draw and pay a spin. One without a response is repeated first, because it may already be paid. */
async function spinOnServer(level: number, source: SpinSource = 'wallet'): Promise<SpinOutcome> {
  if (!wheel().open) {
    const why = source === 'wallet' && (await checkPrice(level))
    if (isOffline()) return { ok: false, why: 'offline' }
    if (why) return { ok: false, why }
    const isFree = source === 'wallet' && priceOf(level) === 0
    const key = isFree ? freeKey() : newId()
    const at = serverNow()
    const after = Math.max(at - CLOCK_ERROR_MS, wheel().history[0]?.at ?? 0)
    setWheel({ stake: level, open: { status: 'asking', key, after, at, level, source, seed: clientSeed() } })
  }
  return requestOpenSpin()
}
/** Pays for a spin and draws its prize, which `applySpinResult` applies when the wheel has stopped. */
export const spinWheel = orLocal(spinOnServer, spinLocally)

/**
 * Takes the spin of a watched video. Without an account, it becomes a free spin; false: today's are used up. Null: the server makes it when
 * it is requested.
 */
export const earnVideoSpin = orLocal<() => boolean | null>(() => {
  setWheel({ earned: true })
  return null
}, takeLocalVideoSpin)

/** A reached daily limit is a refusal, too, even with the status 429. */
const isRefused = (error: unknown): error is ApiError =>
  isRefusal(error) || (error instanceof ApiError && /^wheel_\w+_cap$/.test(error.code ?? ''))

/** Timeout in ms, so that the user learns about a missing response. */
const MAX_WAIT_MS = 12 * SECOND

/** Requests the open spin. With the same key, the server makes it once, and returns the same result again. */
const requestOpenSpin = dedupe(async (): Promise<SpinOutcome> => {
  const open: OpenSpin = { ...wheel().open!, status: 'asking', at: serverNow() }
  const { key, level, source, seed } = open
  setWheel({ open })
  try {
    const response = await requestPayment('/wheel/spin', {
      method: 'POST',
      changes: ['wheel', 'gifts', 'wallet'],
      json: { level, source, client_seed: seed },
      once: true,
      idempotencyKey: key,
      timeout: MAX_WAIT_MS,
      // Also true for a spin that stopped at a socket unknown to this version of the app.
      isValidResponse: (response) => !!readRecord(fieldsOf(response).spin).id,
    })
    endSpin(open)
    const result = readSpin(response)
    const socket = result && socketAt(result.socket)
    if (!socket) {
      void syncWheel()
      return { ok: false, why: 'made' }
    }
    wheel().noteSpin(result)
    return { ok: true, result, socket }
  } catch (error) {
    rethrowBug(error)
    if (!isRefused(error)) {
      setWheel(({ open }) => ({ open: open && { ...open, status: 'unsure' } }))
      void followOpenSpin()
      return { ok: false, why: 'unsure' }
    }
    endSpin(open)
    const { code, body } = error
    if (code === 'wheel_short') return { ok: false, why: 'short', short: numberOf(fieldsOf(body).short) ?? 0 }
    if (code === 'wheel_daily_cap') return { ok: false, why: 'cap' }
    if (code === 'wheel_video_cap' || code === 'wheel_video_rung') return { ok: false, why: 'video' }
    void syncWheel()
    return { ok: false, why: failureOf(error) }
  }
})

/** Adds the result of a server's spin to the lists. */
function landSpin({ opening, coupon, id, level, socket, paid, at }: SpinResult): Landed {
  if (opening) recordChestOpening(opening)
  if (coupon) useCouponStore.getState().hydrate([coupon], { merge: true })
  else if (opening?.prize.kind === 'promo') void syncWheel()
  refreshAchievements(['wheel.spin', 'wheel.jackpot'])
  return { level, socket, paid, spinId: id, at }
}

export type UpgradeOutcome = { ok: true; opening: ChestOpening } | { ok: false; why: 'late' | 'used' | 'cap' | Failure }

const UPGRADE_REFUSALS: Record<string, 'late' | 'used' | 'cap'> = {
  wheel_upgrade_late: 'late',
  wheel_upgraded: 'used',
  wheel_not_upgradable: 'used',
  wheel_upgrade_cap: 'cap',
}

async function upgradeOnServer(id: string): Promise<UpgradeOutcome> {
  try {
    const isValidResponse = (response: unknown) => !!fieldsOf(response).opening
    const response = fieldsOf(
      await requestPayment(`/wheel/spins/${encodeURIComponent(id)}/upgrade`, {
        method: 'POST',
        changes: ['wheel', 'gifts', 'wallet'],
        once: true,
        isValidResponse,
      }),
    )
    const opening = toChestOpening(response.opening)
    if (opening) recordChestOpening(opening)
    if (response.coupon) useCouponStore.getState().hydrate([response.coupon], { merge: true })
    void syncWheel()
    return opening ? { ok: true, opening } : { ok: false, why: 'refused' }
  } catch (error) {
    if (!isRefused(error)) return { ok: false, why: failureOf(error) }
    void syncWheel()
    return { ok: false, why: UPGRADE_REFUSALS[error.code ?? ''] ?? failureOf(error) }
  }
}

/** Turns the coins of a spin into a chest. */
export const upgradeSpin = orLocal(upgradeOnServer, upgradeLocally)

/** Requests the chest again if the user left before it arrived. It shows as soon as there is a response. */
export const findChest = (id: string): Promise<boolean> =>
  retryUntilSuccess(async () => {
    const outcome = await upgradeSpin(id)
    return outcome.ok || !isTemporary(outcome.why)
  })

export async function loadWheelWinners(): Promise<boolean> {
  const response = await apiRequest('/wheel/winners', { reads: [] }).catch(() => null)
  if (response) wheel().setWinners(parseWinners(fieldsOf(response).data))
  return !!response
}
