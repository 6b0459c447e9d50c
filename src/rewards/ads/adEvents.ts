import { distributionChannel } from '#/core/device/distribution'
import { apiRequest } from '#/core/net/apiClient'
import { serverNow } from '#/core/net/serverClock'
import { onVisit } from '#/core/net/visit'
import { countsHere } from '#/core/net/withoutAccount'
import { whenAway } from '#/lib/foreground'
import { order } from '../purchases'

type AdEventKind = 'impression' | 'click' | 'complete' | 'left' | 'no_fill'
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
// What one person has seen is not told in the name of the next.
onVisit(() => {
  waiting = []
})

type Market = 'bazaar' | 'myket' | 'direct'

/** The store whose ads are counted. A build that comes in another way counts as the app's own. */
export function storeMarket(channel = distributionChannel()): Market {
  return channel === 'bazaar' || channel === 'myket' ? channel : 'direct'
}

/** Notes what happened to an ad. The notes are sent together. */
export function recordAdEvent(slot: string, kind: AdEventKind, network?: AdSource, placement?: string): void {
  if (waiting.length >= MOST_WAITING) return
  waiting.push({ slot, kind, network, placement, at: serverNow() })
  timer ??= setTimeout(flushAdEvents, FLUSH_MS)
}

/** Sends what is noted. False when it is lost; a watched video isn't, since the server may pay for it: that is told until there is an answer. */
export async function flushAdEvents(): Promise<boolean> {
  clearTimeout(timer)
  timer = undefined
  if (!waiting.length) return true
  const events = waiting
  waiting = []
  const path = '/ads/events'
  const json = { market: storeMarket(), platform: 'android', events }
  if (!countsHere() && events.some(({ kind }) => kind === 'complete'))
    return new Promise((told) => order({ path, json, done: () => told(true), undo: () => told(false) }))
  try {
    await apiRequest(path, { method: 'POST', json, mayBeLost: true })
    return true
  } catch {
    return false
  }
}

whenAway(flushAdEvents)
