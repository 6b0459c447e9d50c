import { buildSettings } from '#/core/build/buildSettings'
import { phoneKey } from '#/core/storage/persistedStore'
import { optionalList } from '#/lib/readFields'
import type { CrashRecord } from './record'

const KEY = phoneKey('kv.crash.q')
const MAX_QUEUED = 20
const endpoint = () => `${buildSettings.apiRoot}/crash`

export function readQueue(): CrashRecord[] {
  try {
    return optionalList(JSON.parse(localStorage.getItem(KEY) ?? '[]'), 'object')
  } catch {
    return []
  }
}

/** If the storage refuses the write, no queue is better than an outdated one. */
export function writeQueue(records: CrashRecord[]): void {
  try {
    localStorage.setItem(KEY, JSON.stringify(records.slice(-MAX_QUEUED)))
  } catch {
    try {
      localStorage.removeItem(KEY)
    } catch {
      // no storage at all
    }
  }
}

let flushing = false

/** Sends the queued records. A beacon returns no response, so its records stay and may arrive twice, with the same id. */
export async function flushCrashQueue(leaving = false): Promise<void> {
  const records = readQueue()
  if (flushing || !records.length) return
  flushing = true
  try {
    const body = JSON.stringify({ events: records })
    if (leaving && navigator.sendBeacon) {
      navigator.sendBeacon(endpoint(), new Blob([body], { type: 'application/json' }))
      return
    }
    // Only a page that is closing needs `keepalive`. It is limited to 64 KB, so a full queue would never get through.
    const reply = await fetch(endpoint(), { method: 'POST', keepalive: leaving, headers: { 'Content-Type': 'application/json' }, body })
    // An HTML page comes from a network filter, because the server never sends one.
    if (reply.status >= 500 || /^\s*</.test(await reply.text())) return
    const sent = new Set(records.map((record) => record.id))
    writeQueue(readQueue().filter((record) => !sent.has(record.id)))
  } catch {
    // no network: the next flush tries again
  } finally {
    flushing = false
  }
}
