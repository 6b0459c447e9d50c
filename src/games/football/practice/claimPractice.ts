import { hasSession } from '#/core/session/tokens'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { pause } from '#/lib/time'
import { claimReward, isPurchasePending } from '#/rewards/purchases'

/** `later`: there was no response yet, or the user has no account yet. `none`: the server gives it only once. */
export type PracticeClaim = { ok: true; coins: number } | { ok: false; why: 'later' | 'none' }

/** After this time in ms, the user is told that the reward will follow. The request is repeated until the server responds. */
const TIMEOUT_MS = 6000

const path = '/games/football/practice'

async function claim(): Promise<PracticeClaim> {
  const coins = numberOf(fieldsOf(await claimReward(path).catch(() => null)).coins)
  return coins ? { ok: true, coins } : { ok: false, why: 'none' }
}

/** Requests the reward for the practice. The server decides on the amount and how often it is given. */
export async function claimPractice(): Promise<PracticeClaim> {
  const later = { ok: false, why: 'later' } as const
  if (isPurchasePending({ path })) return later
  const claimed = claim()
  return hasSession() ? Promise.race([claimed, pause(TIMEOUT_MS).then(() => later)]) : later
}
