import { serverNow } from '#/core/clock/serverClock'
import type { PostVote } from '../post'

interface PollResult {
  /** Index of the option that the user has chosen. */
  choice: number | null
  counts: readonly number[]
  total: number
  closed: boolean
}

/** The state of a poll with the user's own vote, which the record may lack. */
export function pollResult({ options, mine = null, closesAt }: PostVote, voted?: number, now = serverNow()): PollResult {
  const counts = options.map(({ votes }, k) => votes + (mine === null && k === voted ? 1 : 0))
  return {
    choice: mine ?? voted ?? null,
    counts,
    total: counts.reduce((sum, votes) => sum + votes, 0),
    closed: !!closesAt && closesAt <= now,
  }
}
