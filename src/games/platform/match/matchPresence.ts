import { apiRequest } from '#/core/net/request/apiClient'
import { sendClientEvent } from '#/core/realtime/requests'
import { isChannelSubscribed } from '#/core/realtime/socket'
import { onVisibilityChange } from '#/lib/foreground'
import { wireId } from '../wireId'
import type { GameMatch, PresenceBySeat } from './gameMatch'
import { setMatchAway } from './matchCalls'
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

/** Sends heartbeats while the page is visible. Returns a function that stops this. */
function sendHeartbeats(matchId: number, watch: boolean): () => void {
  let missed = 0
  const sendNextHeartbeat = () => {
    if (document.hidden) return
    if (sendHeartbeat(matchId, watch)) missed = 0
    else if (missed++ % PULSE_EVERY === 0) void sendPulse(matchId, watch)
  }
  sendNextHeartbeat()
  const timer = setInterval(sendNextHeartbeat, BEAT_MS)
  const stop = onVisibilityChange(sendNextHeartbeat)
  return () => {
    clearInterval(timer)
    stop()
  }
}

export interface OwnPresence {
  /** Tells the server where the user is now. */
  report: () => void
  /** Corrects the server if it takes a user who is at the table for absent. */
  correct: (presence: PresenceBySeat) => void
  /** Lets the server play for the user although the page is visible. `out`: they have left the table. */
  setAway: (away: boolean, out?: boolean) => void
  stop: () => void
}

/**
 * Keeps the server informed about whether the user is at the table. `seat`: null for spectators. `quiet`: `away` sends only heartbeats, and
 * `all` sends nothing.
 */
export function reportOwnPresence({ id, game }: GameMatch, seat: number | null, quiet?: 'away' | 'all'): OwnPresence {
  const stopHeartbeats = quiet === 'all' ? () => {} : sendHeartbeats(id, seat === null)
  let isReported = seat !== null && !quiet
  let isResting = false
  let isMistaken = false
  const isAway = () => document.hidden || isResting

  function report(out?: boolean): void {
    if (!isReported) return
    const away = isAway()
    // The user may have left or returned during the request.
    void setMatchAway(game, id, away, out).then(() => away !== isAway() && report())
  }
  report()

  return {
    report: () => report(),
    correct(presence) {
      const known = seat === null ? undefined : presence[seat]
      const wasMistaken = isMistaken
      isMistaken = !isAway() && (known === 'away' || known === 'out')
      if (isMistaken && !wasMistaken) report()
    },
    setAway(away, out) {
      isResting = away
      report(out)
    },
    stop() {
      isReported = false
      stopHeartbeats()
    },
  }
}
