import { forgetMatch, matchById, openMatch } from '../dev/server/matches/matches'
import { rulesOf } from '../dev/server/matches/rules'
import type { StandIn } from '../dev/server/standIn'
import type { User } from '../dev/server/world'

/** Starts a match in which the first user has the first turn. */
export function beginMatch(standIn: StandIn, game: string, me: User, rival: User): ReturnType<typeof openMatch> {
  // In nard, the first roll decides who begins.
  const match = matchById(standIn, openMatch(standIn, game, [me, rival]).id)
  if (match.seats.find(({ user }) => user === me.id)?.seat === rulesOf(game).seatToPlay(match.board)) return match
  forgetMatch(standIn.world, match.id)
  return beginMatch(standIn, game, me, rival)
}
