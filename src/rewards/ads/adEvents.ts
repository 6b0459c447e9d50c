import { serverNow } from '#/core/clock/serverClock'
import { distributionChannel } from '#/core/device/distribution'
import { apiRequest } from '#/core/net/request/apiClient'
import { onSessionChange } from '#/core/session/sessionChange'
import { hasSession } from '#/core/session/tokens'
import { onBackground } from '#/lib/foreground'
import { rethrowBug } from '#/lib/rethrowBug'
import { claimReward } from '../purchases'

type AdEventKind = 'impression' | 'click' | 'complete' | 'left' | 'no_fill'
export type AdSource = 'adivery' | 'tapsell' | 'house'

interface AdEvent {
  slot: string
  kind: AdEventKind
  network?: AdSource
  /** The ad network's own id of the placement. */
  placement?: string
  at: number
}

const MAX_WAITING = 50
const FLUSH_MS = 5000

let waiting: AdEvent[] = []
let timer: ReturnType<typeof setTimeout> | undefined
// Events of one user must not be sent with the next user's token.
onSessionChange(() => {
  waiting = []
})

type Market = 'bazaar' | 'myket' | 'direct'

/** The store to which the ad events belong. Builds from other sources count as direct downloads. */
export function storeMarket(channel = distributionChannel()): Market {
  return channel === 'bazaar' || channel === 'myket' ? channel : 'direct'
}

/** Records an ad event. Events are sent in batches. */
export function recordAdEvent(slot: string, kind: AdEventKind, network?: AdSource, placement?: string): void {
  if (waiting.length >= MAX_WAITING) return
  waiting.push({ slot, kind, network, placement, at: serverNow() })
  timer ??= setTimeout(flushAdEvents, FLUSH_MS)
}

/**
 * Sends the recorded events. Returns false if they were lost. Completed videos are retried until the server responds, because it may pay
 * for them.
 */
export async function flushAdEvents(): Promise<boolean> {
  clearTimeout(timer)
  timer = undefined
  if (!waiting.length) return true
  const events = waiting
  waiting = []
  const path = '/ads/events'
  const json = { market: storeMarket(), platform: 'android', events }
  if (hasSession() && events.some(({ kind }) => kind === 'complete'))
    return claimReward(path, json).then(
      () => true,
      () => false,
    )
  try {
    await apiRequest(path, { method: 'POST', json, fireAndForget: true })
    return true
  } catch (error) {
    rethrowBug(error)
    return false
  }
}

onBackground(flushAdEvents)
