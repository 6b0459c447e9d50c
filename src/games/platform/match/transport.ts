import { isRefusal } from '#/core/net/apiClient'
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
import { noteRecovery, noteRtt } from './netQuality'

/** What is asked about a match or a table: the action's name and its own fields. */
type MatchFrame = { action: string; [field: string]: unknown } & ({ match_id: number } | { room_id: number })

export const matchChannel = (matchId: number): string => `private-match.${matchId}`
export const userChannel = (): string => currentUserChannel() ?? `private-user.${useSessionStore.getState().userId}`

const canGoLive = ({ match_id }: Record<string, unknown>) =>
  isRealtimeConnected() && (typeof match_id !== 'number' || isChannelSubscribed(matchChannel(match_id)))

/** What is asked over the socket and not answered for so long is asked over the API too. */
const PATIENCE_MS = 3500

/** It is done once, however often it arrives: it names the version that it was meant for, or changes nothing the second time. */
const isSafeTwice = ({ version, action }: MatchFrame) => version !== undefined || ['sync', 'room_sync', 'leave', 'away'].includes(action)

let unanswered = 0
/** The connection stands, and still what was asked over it waits too long for its answer. */
export const isSocketSilent = (): boolean => unanswered > 0

/** Over the socket where that can carry it, and over the API when nothing has come of it, or nothing yet. */
function ask(frame: MatchFrame, overApi: () => Promise<unknown>): Promise<unknown> {
  if (!canGoLive(frame)) return overApi()
  const live = socketRequest(userChannel(), frame)
  if (!isSafeTwice(frame)) return live.catch(overApi)
  return new Promise((resolve, reject) => {
    let asked = false
    const askApi = () => {
      if (asked) return
      asked = true
      overApi().then(resolve, (error) => {
        if (isRefusal(error)) reject(error)
        else live.then(resolve, () => reject(error))
      })
    }
    const timer = setTimeout(() => {
      unanswered++
      live.catch(() => {}).finally(() => unanswered--)
      askApi()
    }, PATIENCE_MS)
    live.then(resolve, askApi).finally(() => clearTimeout(timer))
  })
}

export async function sendMatchAction(frame: MatchFrame, overApi: () => Promise<unknown>): Promise<unknown> {
  const startedAt = performance.now()
  try {
    const reply = await ask(frame, overApi)
    noteRtt(performance.now() - startedAt)
    return reply
  } catch (error) {
    // A refusal came over a way that works.
    noteRtt(performance.now() - startedAt, !isRefusal(error))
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
