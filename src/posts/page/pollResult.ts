import { serverNow } from '#/core/net/serverClock'
import type { PostVote } from '../post'

interface PollResult {
  /** The option that the person has chosen. */
  choice: number | null
  counts: readonly number[]
  total: number
  closed: boolean
}

/** How a poll stands, with the person's own vote in it. */
export function pollResult(
  { options, mine = null, closesAt }: PostVote,
  voted?: number,
  tally?: { counts: readonly number[]; total: number },
  now = serverNow(),
): PollResult {
  const known = options.map(({ votes }, k) => votes + (mine === null && k === voted ? 1 : 0))
  const counts = tally ? options.map((_, k) => tally.counts[k] ?? 0) : known
  return {
    choice: voted ?? mine,
    counts,
    total: tally?.total ?? known.reduce((sum, votes) => sum + votes, 0),
    closed: !!closesAt && closesAt <= now,
  }
}
