import { apiRequest } from '#/core/net/apiClient'
import { fromServer } from '#/core/net/withoutAccount'
import { MINUTE } from '#/lib/time'
import { whileForeground } from '#/lib/whileForeground'
import { PRIVACY } from './privacyStore'
import { toldFirst } from './settingsSync'

const BEAT_EVERY_MS = MINUTE

let started = false

const beat = () =>
  void fromServer(null, async () => {
    await toldFirst(PRIVACY.showOnline)
    return apiRequest('/me/presence', { method: 'POST', mayBeLost: true })
  })

/** Reports the user's presence while the app is visible. Runs until the app ends. */
export function startPresenceHeartbeat(): void {
  if (started) return
  started = true
  whileForeground(() => {
    beat()
    const timer = setInterval(beat, BEAT_EVERY_MS)
    return () => clearInterval(timer)
  })
}
