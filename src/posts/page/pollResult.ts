import { serverNow } from '#/core/clock/serverClock'
import type { PostVote } from '../post'
import type { PollTally } from '../postActions'

interface PollResult {
  /** Index of the option that the user has chosen. */
  choice: number | null
  counts: readonly number[]
  total: number
  closed: boolean
}

/** The state of a poll with the user's own vote. A record that contains the vote is newer than `tally`. */
export function pollResult({ options, mine = null, closesAt }: PostVote, voted?: number, tally?: PollTally, now = serverNow()): PollResult {
  const exact = mine === null ? tally : undefined
  const counts = exact?.counts ?? options.map(({ votes }, k) => votes + (mine === null && k === voted ? 1 : 0))
  return {
    choice: mine ?? voted ?? null,
    counts,
    total: exact?.total ?? counts.reduce((sum, votes) => sum + votes, 0),
    closed: !!closesAt && closesAt <= now,
  }
}
