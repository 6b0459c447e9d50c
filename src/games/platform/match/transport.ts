import { useSessionStore } from '#/core/net/sessionStore'
import { socketRequest } from '#/core/realtime/requests'
import {
  currentUserChannel,
  isChannelSubscribed,
  isRealtimeConnected,
  onChannelReady,
  unwatchChannel,
  watchChannel,
} from '#/core/realtime/socket'
import { elapsedSince } from '#/lib/elapsedSince'
import { noteRecovery, noteRtt } from './netQuality'

/** What is asked about a match or a table: the action's name and its own fields. */
export type MatchFrame = { action: string; [field: string]: unknown } & ({ match_id: number } | { room_id: number })

export const matchChannel = (matchId: number): string => `private-match.${matchId}`
export const userChannel = (): string => currentUserChannel() ?? `private-user.${useSessionStore.getState().userId}`

const canGoLive = ({ match_id }: Record<string, unknown>) =>
  isRealtimeConnected() && (typeof match_id !== 'number' || isChannelSubscribed(matchChannel(match_id)))

/**
 * Asks over the socket where that can carry it, and otherwise, or when nothing came of it, over the API. The action may so arrive
 * twice: what changes a match names the `version` it was meant for, by which the server does it once.
 */
export async function sendMatchAction(frame: MatchFrame, overApi: () => Promise<unknown>): Promise<unknown> {
  const startedAt = Date.now()
  const note = (failed?: boolean) => noteRtt(elapsedSince(startedAt), failed)
  if (canGoLive(frame)) {
    try {
      const reply = await socketRequest(userChannel(), frame)
      note()
      return reply
    } catch {
      note(true)
    }
  }
  try {
    const reply = await overApi()
    note()
    return reply
  } catch (error) {
    note(true)
    throw error
  }
}

const stopNoting = new Map<number, () => void>()

/** From now on the match's events arrive, also after the connection was lost. */
export function watchMatchChannel(matchId: number): void {
  if (!stopNoting.has(matchId)) stopNoting.set(matchId, onChannelReady(noteRecovery, matchChannel(matchId)))
  watchChannel(matchChannel(matchId))
}

export function unwatchMatchChannel(matchId: number): void {
  stopNoting.get(matchId)?.()
  stopNoting.delete(matchId)
  unwatchChannel(matchChannel(matchId))
}
