import { APP_BUNDLE } from '#/core/build/appVersion'
import { serverNow } from '#/core/clock/serverClock'
import { distributionChannel } from '#/core/device/distribution'
import { apiRequest } from '#/core/net/request/apiClient'
import { onBackground } from '#/lib/foreground'

const MAX_EVENTS = 50
const SEND_AFTER_MS = 5000

interface FunnelEvent {
  name: string
  key?: string
  props?: Record<string, unknown>
  at: number
}

let waiting: FunnelEvent[] = []
let timer: ReturnType<typeof setTimeout> | undefined

/** Reports a step in one of the app's flows. Steps are sent in batches and may be lost. */
export function trackFunnel(name: string, key?: string, props?: Record<string, unknown>): void {
  if (waiting.length >= MAX_EVENTS) return
  waiting.push({ name, key, props, at: serverNow() })
  timer ??= setTimeout(flushFunnel, SEND_AFTER_MS)
}

export function flushFunnel(): void {
  clearTimeout(timer)
  timer = undefined
  if (!waiting.length) return
  const events = waiting
  waiting = []
  // The request must survive the page that sends it.
  const json = { channel: distributionChannel(), bundle: APP_BUNDLE, events }
  apiRequest('/app/events', { method: 'POST', keepalive: true, json, fireAndForget: true }).catch(() => {})
}

onBackground(flushFunnel)
