import { create } from 'zustand'
import { serverNow } from '#/core/net/serverClock'
import { hasAccount } from '#/core/net/sessionStore'
import { queuedWrite } from '#/core/net/writeQueue'
import { persisted } from '#/lib/persistedStore'
import { listOf, optionalList } from '#/lib/readFields'
import { isSampleId } from '#/lib/sampleIds'
import { cutText } from '#/ui/text/cutText'

export interface ReportEntry {
  id: string
  /** The reported target: `u42`, `p7`, `comment:9`, or `table:31` for a whole match. */
  key: string
  /** The first one is the main reason. */
  reasons: string[]
  note: string
  at: number
  /** When it was settled, whether the server accepted it or not. */
  sentAt?: number
  refused?: string
}

interface ReportQueueState {
  queue: ReportEntry[]
  add: (report: Pick<ReportEntry, 'key' | 'reasons' | 'note'>) => ReportEntry
  markSent: (id: string) => void
  markRefused: (id: string, code: string) => void
}

const MOST_KEPT = 50
const LONGEST_NOTE = 1000

const reports = queuedWrite<ReportEntry>('report', {
  outlivesRestriction: true,
  call: (entry) => {
    const { kind, id } = parseReportTarget(entry.key)!
    return { path: '/reports', json: { target_kind: kind, target_id: id, reason: entry.reasons[0] ?? 'other', note: noteOf(entry) } }
  },
  done: ({ id }) => useReportQueue.getState().markSent(id),
  refused: ({ id }, error) => useReportQueue.getState().markRefused(id, error.code ?? String(error.status)),
})

/** Reports of samples or invalid targets are closed without a request. */
function tell(entry: ReportEntry): void {
  if (hasAccount() && !isSampleId(entry.key) && parseReportTarget(entry.key)) void reports.tell(entry, { key: entry.id, at: entry.at })
  else useReportQueue.getState().markSent(entry.id)
}

/** Reports from an earlier version are only in this list, not in the queue of writes. */
function tellMissing({ queue }: Pick<ReportQueueState, 'queue'>): void {
  if (!hasAccount()) return
  const known = new Set(reports.waiting().map(({ data }) => data.id))
  for (const entry of queue) if (!entry.sentAt && !known.has(entry.id)) tell(entry)
}

/** The user's reports and their results. They are sent to the server as soon as possible. */
export const useReportQueue = create<ReportQueueState>()(
  persisted(
    (set) => {
      const close = (id: string, refused?: string) =>
        set(({ queue }) => ({ queue: queue.map((entry) => (entry.id === id ? { ...entry, sentAt: serverNow(), refused } : entry)) }))
      return {
        queue: [],
        add: (report) => {
          const at = serverNow()
          const entry = { ...report, id: `r-${at.toString(36)}-${Math.random().toString(36).slice(2, 6).padEnd(4, '0')}`, at }
          set(({ queue }) => ({ queue: [...queue, entry].slice(-MOST_KEPT) }))
          queueMicrotask(() => tell(entry))
          return entry
        },
        markSent: (id) => close(id),
        markRefused: close,
      }
    },
    {
      name: 'kv.reports',
      whose: 'account',
      read: ({ queue }) => ({
        queue: optionalList<ReportEntry>(queue, 'object').filter(({ id, key, reasons }) => id && key && listOf(reasons, 'string')),
      }),
      onRead: () => queueMicrotask(() => tellMissing(useReportQueue.getState())),
    },
  ),
)

export interface ReportTarget {
  kind: 'user' | 'post' | 'comment' | 'message' | 'table' | 'game_review'
  id: string
}

export function parseReportTarget(key: string): ReportTarget | null {
  const short = /^([up])(\d+)$/.exec(key)
  if (short) return { kind: short[1] === 'u' ? 'user' : 'post', id: short[2]! }
  const long = /^(person|user|post|comment|message|table|game_review):(.+)$/.exec(key)
  if (!long) return null
  return { kind: long[1] === 'person' ? 'user' : (long[1] as ReportTarget['kind']), id: long[2]! }
}

function noteOf({ reasons, note }: ReportEntry): string | null {
  const whole = [reasons.slice(1).join(', '), note].filter(Boolean).join(' — ')
  return cutText(whole, LONGEST_NOTE) || null
}

/** Sends the waiting reports, and returns how many were sent. */
export async function flushReports(): Promise<number> {
  const before = reports.waiting().length
  await reports.send()
  return before - reports.waiting().length
}
