import type { FlightOptions } from '#/games/platform/reactions/useReactionOverlay'
import { cornerOf, spinFor } from '../rules/ludoSeats'
import type { LudoPlayer } from './useLudoPlayers'

/** Where a reaction starts: the distance in px from the middle of the screen to the sender's corner. */
const REACH = { x: 104, y: 118 }

export function reactionStart({ seat, color, src, fallback, name }: LudoPlayer, me: number): FlightOptions {
  const corner = cornerOf(seat, spinFor(me))
  return {
    from: { x: corner.endsWith('left') ? -REACH.x : REACH.x, y: corner.startsWith('top') ? -REACH.y : REACH.y },
    by: { color, src, fallback, name },
  }
}
