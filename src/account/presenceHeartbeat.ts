import { apiRequest } from '#/core/net/apiClient'
import { fromServer } from '#/core/net/withoutAccount'
import { MINUTE } from '#/lib/time'
import { PRIVACY } from './privacyStore'
import { toldFirst } from './settingsSync'

const BEAT_EVERY_MS = MINUTE

let timer: ReturnType<typeof setInterval> | undefined
let started = false

const beat = () =>
  void fromServer(null, async () => {
    await toldFirst(PRIVACY.showOnline)
    return apiRequest('/me/presence', { method: 'POST', mayBeLost: true })
  })

function follow(): void {
  clearInterval(timer)
  if (document.hidden) return
  beat()
  timer = setInterval(beat, BEAT_EVERY_MS)
}

/** Tells the server that the person is here, for as long as the app can be seen. Runs until the app ends. */
export function startPresenceHeartbeat(): void {
  if (started) return
  started = true
  document.addEventListener('visibilitychange', follow)
  follow()
}
