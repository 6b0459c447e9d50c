import { isRefusal } from '#/core/net/request/apiErrors'
import { socketRequest } from '#/core/realtime/requests'
import {
  currentUserChannel,
  isChannelSubscribed,
  isRealtimeConnected,
  onChannelReady,
  unwatchChannel,
  watchChannel,
} from '#/core/realtime/socket'
import { useSessionStore } from '#/core/session/sessionStore'
import { noteRecovery, noteRtt } from './netQuality'

/** A request about a match or a table: the action's name and its own fields. */
type MatchFrame = { action: string; [field: string]: unknown } & ({ match_id: number } | { room_id: number })

export const matchChannel = (matchId: number): string => `private-match.${matchId}`
export const userChannel = (): string => currentUserChannel() ?? `private-user.${useSessionStore.getState().userId}`

const canUseSocket = ({ match_id }: Record<string, unknown>) =>
  isRealtimeConnected() && (typeof match_id !== 'number' || isChannelSubscribed(matchChannel(match_id)))

/** If the socket doesn't respond within this time, the request is also sent over the API. */
const TIMEOUT_MS = 3500

/** The action may arrive twice without harm: it names the version it was meant for, or changes nothing the second time. */
const isRepeatable = ({ version, action }: MatchFrame) => version !== undefined || ['sync', 'room_sync', 'leave', 'away'].includes(action)

let unanswered = 0
/** Whether the socket is connected but a request over it has waited too long for a response. */
export const isSocketSilent = (): boolean => unanswered > 0

/** Sends a request over the socket if possible. Uses the API if that fails or takes too long. */
function requestWithFallback(frame: MatchFrame, overApi: () => Promise<unknown>): Promise<unknown> {
  if (!canUseSocket(frame)) return overApi()
  const live = socketRequest(userChannel(), frame)
  if (!isRepeatable(frame)) return live.catch(overApi)
  return new Promise((resolve, reject) => {
    let isRequested = false
    const requestOverApi = (isUnheard = false) => {
      if (isRequested) return
      isRequested = true
      overApi().then(resolve, (error) => {
        // The server may have carried it out already, and refuse it only because of that.
        if (isUnheard) error.isRepeated = true
        if (!isRefusal(error)) return live.then(resolve, () => reject(error))
        reject(error)
      })
    }
    const timer = setTimeout(() => {
      unanswered++
      live.catch(() => {}).finally(() => unanswered--)
      requestOverApi(true)
    }, TIMEOUT_MS)
    live.then(resolve, () => requestOverApi()).finally(() => clearTimeout(timer))
  })
}

export async function sendMatchAction(frame: MatchFrame, overApi: () => Promise<unknown>): Promise<unknown> {
  const startedAt = performance.now()
  try {
    const response = await requestWithFallback(frame, overApi)
    noteRtt(performance.now() - startedAt)
    return response
  } catch (error) {
    // A refusal means that the connection works.
    noteRtt(performance.now() - startedAt, !isRefusal(error))
    throw error
  }
}

const stopNoting = new Map<number, () => void>()

/** Subscribes to the match's events, also after a reconnect. */
export function watchMatchChannel(matchId: number): void {
  if (!stopNoting.has(matchId)) stopNoting.set(matchId, onChannelReady(noteRecovery, matchChannel(matchId)))
  watchChannel(matchChannel(matchId))
}

export function unwatchMatchChannel(matchId: number): void {
  stopNoting.get(matchId)?.()
  stopNoting.delete(matchId)
  unwatchChannel(matchChannel(matchId))
}
