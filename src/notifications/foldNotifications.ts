import { numberOf } from '#/lib/readFields'
import { DAY } from '#/lib/time'
import { type NotificationActor, type NotificationItem, notifActor } from './notificationItem'
import { notificationSpec } from './registry'

/** One row: an item, or several that are one thing. */
export interface FoldedEntry {
  key: string
  /** The newest of them. */
  head: NotificationItem
  ids: string[]
  actors: NotificationActor[]
  /** How often it has happened, which may be more than there are items. */
  total: number
  at: number
  /** All of them. */
  seen: boolean
}

/** Folds a list that begins with the newest. */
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
    if (actor && !row.actors.some((other) => other.id === actor.id)) row.actors.push(actor)
    row.total += amount
    row.seen &&= seen
  }
  return [...rows.values()]
}

export const NOTIF_DAY_MS = DAY

export type Band = 'today' | 'earlier' | 'older'

/** The list cut by age, each part folded by itself. */
export function bandsOf(items: readonly NotificationItem[], now: number): { band: Band; entries: FoldedEntry[] }[] {
  const bandOf = ({ at }: NotificationItem): Band => (now - at < NOTIF_DAY_MS ? 'today' : now - at < 7 * NOTIF_DAY_MS ? 'earlier' : 'older')
  return (['today', 'earlier', 'older'] as const)
    .map((band) => ({ band, entries: foldNotifications(items.filter((item) => bandOf(item) === band)) }))
    .filter(({ entries }) => entries.length > 0)
}
