import { fieldsOf, numberOf } from '#/lib/readFields'
import { order } from '#/rewards/purchases'

type PracticeClaim = { ok: true; coins: number } | { ok: false }

/** Whoever waits longer is told that the reward will follow. It does: the server is asked until it has answered. */
const PATIENCE_MS = 6000

/** Asks for the reward of having practised. What it is, and how often it is given, is the server's to say. */
export const claimPractice = (): Promise<PracticeClaim> =>
  new Promise((resolve) => {
    setTimeout(() => resolve({ ok: false }), PATIENCE_MS)
    order({
      path: '/games/football/practice',
      done: (reply) => resolve({ ok: true, coins: numberOf(fieldsOf(reply).coins) ?? 0 }),
      undo: () => resolve({ ok: false }),
    })
  })
