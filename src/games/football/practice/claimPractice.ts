import { fieldsOf, numberOf } from '#/lib/readFields'
import { order } from '#/rewards/purchases'

type PracticeClaim = { ok: true; coins: number } | { ok: false }

/** After this time in ms, the user is told that the reward will follow. The request is repeated until the server responds. */
const PATIENCE_MS = 6000

/** Requests the reward for the practice. The server decides on the amount and how often it is given. */
export const claimPractice = (): Promise<PracticeClaim> =>
  new Promise((resolve) => {
    setTimeout(() => resolve({ ok: false }), PATIENCE_MS)
    order({
      path: '/games/football/practice',
      done: (reply) => resolve({ ok: true, coins: numberOf(fieldsOf(reply).coins) ?? 0 }),
      undo: () => resolve({ ok: false }),
    })
  })
