import { distributionChannel } from '#/core/device/distribution'
import { apiRequest } from '#/core/net/apiClient'

export type AdEventKind = 'impression' | 'click' | 'complete' | 'left' | 'no_fill'
export type AdSource = 'adivery' | 'tapsell' | 'house'

interface AdEvent {
  slot: string
  kind: AdEventKind
  network?: AdSource
  /** The network's own id of the place. */
  placement?: string
  at: number
}

const MOST_WAITING = 50
const FLUSH_MS = 5000

let waiting: AdEvent[] = []
let timer: ReturnType<typeof setTimeout> | undefined

/** The store that this build is for. */
export const storeMarket = distributionChannel

/** Notes what happened to an ad. The notes are sent together. */
export function recordAdEvent(slot: string, kind: AdEventKind, network?: AdSource, placement?: string): void {
  if (waiting.length >= MOST_WAITING) return
  waiting.push({ slot, kind, network, placement, at: Date.now() })
  timer ??= setTimeout(flushAdEvents, FLUSH_MS)
}

/** Sends what is noted. True when the server has taken it; what fails is lost. */
export async function flushAdEvents(): Promise<boolean> {
  clearTimeout(timer)
  timer = undefined
  if (!waiting.length) return true
  const events = waiting
  waiting = []
  try {
    await apiRequest('/ads/events', { method: 'POST', json: { market: storeMarket(), platform: 'android', events } })
    return true
  } catch {
    return false
  }
}

if (typeof document !== 'undefined')
  document.addEventListener('visibilitychange', () => {
    if (document.hidden) void flushAdEvents()
  })
