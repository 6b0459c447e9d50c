import type { MatchPlayer } from '#/games/platform/match/gameMatch'
import { leaveMatch, playAction } from '#/games/platform/match/matchCalls'

export interface LudoMatchPlayer extends MatchPlayer {
  /** `forfeit`: the player has resigned. */
  state?: 'playing' | 'forfeit'
  kills?: number
  coins?: number
}

// The server treats both variants of ludo as one game.

export const ludoRoll = (id: number, version: number): Promise<unknown> => playAction('monch', id, 'roll', { version })
export const ludoMove = (id: number, pawn: number, version: number): Promise<unknown> => playAction('monch', id, 'move', { pawn, version })
export const leaveLudoMatch = (id: number) => leaveMatch('monch', id)
