import { useEffect, useEffectEvent } from 'react'
import { isMe } from '#/account/ownIdentity'
import { playSfx, type SfxName } from '#/core/sound/sfx'
import { sendMatchReaction } from '../match/matchCalls'
import { onMatchReaction } from '../match/matchEvents'
import { isReaction, type ReactionId } from './gameReactions'
import { useReactionOverlay } from './useReactionOverlay'

/**
 * The reactions in a match of two players: those of the opponent, and those of the player on the near side, which is the user unless they
 * are a spectator. `matchId` is null for games on this phone only. `nearId`: for spectators, the id of the near player. The opponent may be a
 * bot without an id. `playSound`: for a game with its own switch for sounds.
 */
export function useSeatReactions(matchId: number | null, nearId: number | undefined, playSound: (name: SfxName) => void = playSfx) {
  const [nearFlights, throwNear] = useReactionOverlay()
  const [opponentFlights, throwOpponent] = useReactionOverlay()

  const showReaction = useEffectEvent((userId: number, seat: number | null, emoji: string) => {
    // Spectators have no place at the table.
    if (seat === null || isMe(userId) || !isReaction(emoji)) return
    const throwFace = userId === nearId ? throwNear : throwOpponent
    throwFace(emoji)
    playSound('message')
  })
  useEffect(() => {
    if (matchId === null) return
    return onMatchReaction((id, userId, seat, emoji) => id === matchId && showReaction(userId, seat, emoji))
  }, [matchId])

  return {
    nearFlights,
    opponentFlights,
    sendReaction(face: ReactionId): void {
      if (matchId === null) return
      throwNear(face)
      sendMatchReaction(matchId, face).catch(() => {})
    },
  }
}
