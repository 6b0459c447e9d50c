import { apiRequest } from '#/core/net/request/apiClient'
import { MINUTE } from '#/lib/time'
import { whileForeground } from '#/lib/whileForeground'
import { PRIVACY } from './privacyStore'
import { ensureSettingSent } from './settingsSync'

const BEAT_EVERY_MS = MINUTE

let started = false

const sendPresence = () =>
  void ensureSettingSent(PRIVACY.showOnline)
    .then(() => apiRequest('/me/presence', { method: 'POST', fireAndForget: true }))
    .catch(() => {})

/** Reports the user's presence while the app is visible. Runs until the app ends. */
export function startPresenceHeartbeat(): void {
  if (started) return
  started = true
  whileForeground(() => {
    sendPresence()
    const timer = setInterval(sendPresence, BEAT_EVERY_MS)
    return () => clearInterval(timer)
  })
}
