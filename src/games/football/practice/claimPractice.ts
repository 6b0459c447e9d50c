import { hasSession } from '#/core/session/tokens'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { isPurchasePending, order } from '#/rewards/purchases'

/** `later`: there was no response yet, or the user has no account yet. `none`: the server gives it only once. */
export type PracticeClaim = { ok: true; coins: number } | { ok: false; why: 'later' | 'none' }

/** After this time in ms, the user is told that the reward will follow. The request is repeated until the server responds. */
const TIMEOUT_MS = 6000

const path = '/games/football/practice'

/** Requests the reward for the practice. The server decides on the amount and how often it is given. */
export const claimPractice = (): Promise<PracticeClaim> =>
  new Promise((resolve) => {
    const isWaiting = isPurchasePending({ path })
    setTimeout(() => resolve({ ok: false, why: 'later' }), isWaiting || !hasSession() ? 0 : TIMEOUT_MS)
    if (isWaiting) return
    order({
      path,
      done: (reply) => {
        const coins = numberOf(fieldsOf(reply).coins)
        resolve(coins ? { ok: true, coins } : { ok: false, why: 'none' })
      },
      undo: () => resolve({ ok: false, why: 'none' }),
    })
  })
