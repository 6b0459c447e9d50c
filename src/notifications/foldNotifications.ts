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

/**
 * Groups items into rows. `items` must start with the newest. Without gold, each like has its own row, because the list that a common one
 * opens doesn't show who they are.
 */
export function foldNotifications(items: readonly NotificationItem[], gold: boolean): FoldedEntry[] {
  const rows = new Map<string, FoldedEntry>()
  for (const item of items) {
    const { id, type, params, at, seen } = item
    const { many, manyIn, collapse } = notificationSpec(type)
    const key = many && (gold || manyIn !== 'likes') ? `${type}|${collapse(params)}` : id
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
export function bandsOf(items: readonly NotificationItem[], now: number, gold: boolean): NotificationBand[] {
  const bandOf = ({ at }: NotificationItem): Band => (now - at < NOTIF_DAY_MS ? 'today' : now - at < 7 * NOTIF_DAY_MS ? 'earlier' : 'older')
  return (['today', 'earlier', 'older'] as const)
    .map((band) => {
      const inBand = items.filter((item) => bandOf(item) === band)
      return { band, entries: foldNotifications(inBand, gold) }
    })
    .filter(({ entries }) => entries.length > 0)
}
