import { apiRequest } from '#/core/net/apiClient'
import { sendClientEvent } from '#/core/realtime/requests'
import { isChannelSubscribed } from '#/core/realtime/socket'
import { onVisibilityChange } from '#/lib/foreground'
import { wireId } from '../wireId'
import { matchChannel, userChannel } from './transport'

const BEAT_MS = 1000
/** Without the socket, only one in this many heartbeats is sent over the API. */
const PULSE_EVERY = 5

/**
 * Reports over the socket that the user is at the table, or with `watch` that they are a spectator. Returns false if the socket can't be
 * used.
 */
export const sendHeartbeat = (matchId: number, watch = false): boolean =>
  isChannelSubscribed(matchChannel(matchId)) && sendClientEvent(userChannel(), { match_id: matchId, action: 'heartbeat', watch })

export async function sendPulse(matchId: number, watch = false): Promise<void> {
  await apiRequest(`/games/matches/${wireId(matchId)}/pulse`, { method: 'POST', json: { watch }, fireAndForget: true }).catch(() => {})
}

/** Reports the user's presence regularly while the page is visible. Returns a function that stops this. */
export function sendPresence(matchId: number, watch = false): () => void {
  let missed = 0
  const beat = () => {
    if (document.hidden) return
    if (sendHeartbeat(matchId, watch)) missed = 0
    else if (missed++ % PULSE_EVERY === 0) void sendPulse(matchId, watch)
  }
  beat()
  const timer = setInterval(beat, BEAT_MS)
  const stop = onVisibilityChange(beat)
  return () => {
    clearInterval(timer)
    stop()
  }
}
