import { serverNow } from '#/core/clock/serverClock'
import type { PostVote } from '../post'

interface PollResult {
  /** Index of the option that the user has chosen. */
  choice: number | null
  counts: readonly number[]
  total: number
  closed: boolean
}

/**
 * The state of a poll with the user's own vote. `tally`: the response to that vote. It is ignored if the record already contains the vote,
 * because then the record is newer.
 */
export function pollResult(
  { options, mine = null, closesAt }: PostVote,
  voted?: number,
  tally?: { counts: readonly number[]; total: number },
  now = serverNow(),
): PollResult {
  const known = options.map(({ votes }, k) => votes + (mine === null && k === voted ? 1 : 0))
  const answer = mine === null ? tally : undefined
  const counts = answer ? options.map((_, k) => answer.counts[k] ?? 0) : known
  return {
    choice: mine ?? voted ?? null,
    counts,
    total: answer?.total ?? known.reduce((sum, votes) => sum + votes, 0),
    closed: !!closesAt && closesAt <= now,
  }
}
