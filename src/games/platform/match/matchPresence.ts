import { apiRequest } from '#/core/net/apiClient'
import { sendClientEvent } from '#/core/realtime/requests'
import { isChannelSubscribed } from '#/core/realtime/socket'
import { onForeground } from '#/lib/foreground'
import { wireId } from '../wireId'
import { matchChannel, userChannel } from './transport'

const BEAT_MS = 1000
/** Over the API only every so many beats. */
const PULSE_EVERY = 5

/** Says over the socket that the person is at the table, or among those who `watch`. False when that can't carry it. */
export const sendHeartbeat = (matchId: number, watch = false): boolean =>
  isChannelSubscribed(matchChannel(matchId)) && sendClientEvent(userChannel(), { match_id: matchId, action: 'heartbeat', watch })

export async function sendPulse(matchId: number, watch = false): Promise<void> {
  await apiRequest(`/games/matches/${wireId(matchId)}/pulse`, { method: 'POST', json: { watch }, mayBeLost: true }).catch(() => {})
}

/** Keeps saying so while the page is seen, until what it returns is called. */
export function keepPresent(matchId: number, watch = false): () => void {
  let missed = 0
  const beat = () => {
    if (document.hidden) return
    if (sendHeartbeat(matchId, watch)) missed = 0
    else if (missed++ % PULSE_EVERY === 0) void sendPulse(matchId, watch)
  }
  beat()
  const timer = setInterval(beat, BEAT_MS)
  const stop = onForeground(beat)
  return () => {
    clearInterval(timer)
    stop()
  }
}
