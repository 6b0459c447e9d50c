import type { FlightOptions } from '#/games/platform/reactions/useReactionOverlay'
import type { LudoPlayer } from '../table/useLudoPlayers'

/** Where each seat's reactions start, in px from the table's centre. */
const FOUR = [
  { x: 0, y: -128 },
  { x: -116, y: -6 },
  { x: 116, y: -6 },
  { x: 0, y: 128 },
]

export const lobbyReaction = ({ seat, color, src, fallback, name }: LudoPlayer, seats: number): FlightOptions => ({
  from: FOUR[seats === 2 && seat === 1 ? 0 : seat],
  by: { color, src, fallback, name },
})
