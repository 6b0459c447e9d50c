import { serverNow } from '#/core/net/serverClock'
import type { PostVote } from '../post'

interface PollResult {
  /** The option that the person has chosen. */
  choice: number | null
  counts: readonly number[]
  total: number
  closed: boolean
}

/** How a poll stands, with the person's own vote in it. `tally` is the answer to that vote: a record that knows of it is newer. */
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
