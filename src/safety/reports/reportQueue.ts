import { create } from 'zustand'
import { queuedWrite } from '#/core/net/writing/writeQueue'
import { persisted } from '#/core/storage/persistedStore'
import { cutText } from '#/core/text/cutText'
import { array, fields, object, string } from '#/lib/schema'

export interface ReportEntry {
  /** The reported target: `u42`, `p7`, `comment:9`, or `table:31` for a whole match. */
  key: string
  /** The first one is the main reason. */
  reasons: string[]
  note: string
}

interface ReportQueueState {
  queue: ReportEntry[]
  add: (report: ReportEntry) => void
}

const MAX_KEPT = 50
const MAX_NOTE_LENGTH = 1000

const reports = queuedWrite<ReportEntry>('report', {
  changes: [],
  waitsForRestriction: true,
  call: (entry) => {
    const { kind, id } = parseReportTarget(entry.key)!
    return { path: '/reports', json: { target_kind: kind, target_id: id, reason: entry.reasons[0] ?? 'other', note: composeNote(entry) } }
  },
  onRefused: null,
})
/** Sends the waiting reports. */
export const flushReports = reports.send

/** What the user has reported, the latest last. They don't want to see it any more. */
export const useReportQueue = create<ReportQueueState>()(
  persisted(
    (set) => ({
      queue: [],
      add: (report) => {
        set(({ queue }) => ({ queue: [...queue, report].slice(-MAX_KEPT) }))
        if (parseReportTarget(report.key)) void reports.enqueue(report)
      },
    }),
    {
      name: 'kv.reports',
      scope: 'account',
      read: fields({ queue: array(object({ key: string, reasons: array(string), note: string })) }),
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

function composeNote({ reasons, note }: ReportEntry): string | null {
  const whole = [reasons.slice(1).join(', '), note].filter(Boolean).join(' — ')
  return cutText(whole, MAX_NOTE_LENGTH) || null
}
