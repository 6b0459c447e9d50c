import { serverNow } from '#/core/clock/serverClock'
import { hasSession } from '#/core/session/tokens'
import { newId } from '#/lib/newId'
import { grantRewards } from '../grantRewards'
import { useWalletStore } from '../walletStore'
import { type ChestOpening, openLocalChest } from './chests'
import type { Landed, SpinOutcome, UpgradeOutcome } from './wheelSpins'
import { MAX_SPINS, type PendingSpin, spinPrice, useWheelStore, videoSpinsLeft } from './wheelStore'
import { clampStake, localTables, rollSocket, socketAt, socketPrize, stakeOf, videoChestOf } from './wheelTables'

// The wheel without an account: this phone draws and pays. `wheelSpins.ts` chooses between these calls and the server's.

const { getState: wheel, setState: setWheel } = useWheelStore

/** Pays for a spin and draws its prize. */
export async function spinLocally(stake: number): Promise<SpinOutcome> {
  const level = clampStake(stake)
  const wallet = useWalletStore.getState()
  const price = spinPrice(level, wheel(), wallet)
  if (price.kind === 'blocked') return { ok: false, why: 'short', short: price.short }
  if (price.kind === 'gem') wallet.spendDiamonds(price.gems)
  const socket = rollSocket(undefined, localTables())
  const result = { id: newId(), at: serverNow(), level, socket: socket.at }
  setWheel(({ freeUsed, history }) => ({
    freeUsed: freeUsed + (price.kind === 'free' ? 1 : 0),
    pending: { level, socket: socket.at },
    history: [result, ...history].slice(0, MAX_SPINS),
    upgradable: result.id,
    upgradesLeft: 1,
  }))
  return { ok: true, result, socket }
}

const attachOpening = (opening: ChestOpening | null) =>
  opening && setWheel(({ history: [newest, ...rest] }) => ({ history: newest ? [{ ...newest, opening }, ...rest] : [] }))

/** Grants the prize of a spin whose wheel has stopped. */
export function landLocalSpin({ level, socket: at }: PendingSpin): Landed | null {
  const socket = socketAt(at)
  // If the user has signed in meanwhile, the account's balances don't include this spin.
  if (!socket || hasSession()) return null
  const paid = socketPrize(socket, level)
  if (paid.kind === 'box') attachOpening(openLocalChest(paid.ref, paid.amount))
  else grantRewards([paid])
  return { level, socket: at, paid, spinId: wheel().history[0]?.id }
}

/** Adds a free spin for a watched video. Returns false if today's are used up. */
export function takeLocalVideoSpin(): boolean {
  if (videoSpinsLeft(wheel()) <= 0) return false
  setWheel(({ videoUsed, freeUsed }) => ({ videoUsed: videoUsed + 1, freeUsed: Math.max(0, freeUsed - 1) }))
  return true
}

export async function upgradeLocally(id: string): Promise<UpgradeOutcome> {
  const level = wheel().history.find((spin) => spin.id === id)?.level
  const opening = level === undefined ? null : openLocalChest(videoChestOf(level), stakeOf(level))
  return opening ? { ok: true, opening } : { ok: false, why: 'late' }
}
