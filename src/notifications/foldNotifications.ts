import { numberOf } from '#/lib/readFields'
import { DAY } from '#/lib/time'
import { type NotificationActor, type NotificationItem, notifActor } from './notificationItem'
import { notificationSpec } from './registry'

/** One row of the list: a single item, or several that belong together. */
export interface FoldedEntry {
  key: string
  /** The newest item. */
  head: NotificationItem
  ids: string[]
  actors: NotificationActor[]
  /** How many people it is about. One item can stand for several. */
  total: number
  at: number
  /** Whether all items have been seen. */
  seen: boolean
}

/** Groups items into rows. `items` must start with the newest. */
export function foldNotifications(items: readonly NotificationItem[]): FoldedEntry[] {
  const rows = new Map<string, FoldedEntry>()
  for (const item of items) {
    const { id, type, params, at, seen } = item
    const { many, collapse } = notificationSpec(type)
    const key = many ? `${type}|${collapse(params)}` : id
    const actor = notifActor(item)
    const amount = Math.max(1, numberOf(Number(params.count)) ?? 1)
    const row = rows.get(key)
    if (!row) {
      rows.set(key, { key, head: item, ids: [id], actors: actor ? [actor] : [], total: amount, at, seen })
      continue
    }
    row.ids.push(id)
    const isKnown = row.actors.some((other) => other.id === actor?.id)
    if (actor && !isKnown) row.actors.push(actor)
    // Somebody may have followed twice.
    if (!isKnown) row.total += amount
    row.seen &&= seen
  }
  return [...rows.values()]
}

export const NOTIF_DAY_MS = DAY

export type Band = 'today' | 'earlier' | 'older'

export interface NotificationBand {
  band: Band
  entries: FoldedEntry[]
}

/** Splits the list by age and groups each part separately. */
export function bandsOf(items: readonly NotificationItem[], now: number): NotificationBand[] {
  const bandOf = ({ at }: NotificationItem): Band => (now - at < NOTIF_DAY_MS ? 'today' : now - at < 7 * NOTIF_DAY_MS ? 'earlier' : 'older')
  return (['today', 'earlier', 'older'] as const)
    .map((band) => ({ band, entries: foldNotifications(items.filter((item) => bandOf(item) === band)) }))
    .filter(({ entries }) => entries.length > 0)
}
