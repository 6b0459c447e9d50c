import { create } from 'zustand'
import { apiRequest } from '#/core/net/apiClient'
import { kept } from '#/lib/keptStore'
import { listOf } from '#/lib/readFields'
import { sender } from '../unsent'

export interface ReportEntry {
  id: string
  /** What is reported: `u42`, `p7`, `comment:9`, `table:31` for a whole match. */
  key: string
  /** The first is the main one. */
  reasons: string[]
  note: string
  at: number
  /** When it was over, whether the server took it or not. */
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
const LONGEST_WAIT_MS = 30_000

/** Reports on their way to the server. They wait here for a network, through restarts too. */
export const useReportQueue = create<ReportQueueState>()(
  kept(
    (set) => {
      const close = (id: string, refused?: string) =>
        set(({ queue }) => ({ queue: queue.map((entry) => (entry.id === id ? { ...entry, sentAt: Date.now(), refused } : entry)) }))
      return {
        queue: [],
        add: (report) => {
          const at = Date.now()
          const entry = { ...report, id: `r-${at.toString(36)}-${Math.random().toString(36).slice(2, 6).padEnd(4, '0')}`, at }
          set(({ queue }) => ({ queue: [...queue, entry].slice(-MOST_KEPT) }))
          queueMicrotask(() => void flushReports())
          return entry
        },
        markSent: (id) => close(id),
        markRefused: close,
      }
    },
    {
      name: 'kv.reports',
      read: ({ queue }) => ({
        queue: (listOf<ReportEntry>(queue, 'object') ?? []).filter(({ id, key, reasons }) => id && key && Array.isArray(reasons)),
      }),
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
  return whole.slice(0, LONGEST_NOTE) || null
}

/** The oldest that can still be sent. One that names nothing is over without a call. */
function nextWaiting(): ReportEntry | undefined {
  const { queue, markSent } = useReportQueue.getState()
  const waiting = queue.filter(({ sentAt }) => !sentAt)
  for (const { id, key } of waiting) if (!parseReportTarget(key)) markSent(id)
  return waiting.find(({ key }) => parseReportTarget(key))
}

/** Sends what waits, and tells how many went out. Without an answer the rest waits for the next report, start or connection. */
export const flushReports = sender<ReportEntry>({
  next: nextWaiting,
  send: (entry) => {
    const target = parseReportTarget(entry.key)!
    return apiRequest('/reports', {
      method: 'POST',
      json: { target_kind: target.kind, target_id: target.id, reason: entry.reasons[0] ?? 'other', note: noteOf(entry) },
      idempotencyKey: entry.id,
      signal: AbortSignal.timeout(LONGEST_WAIT_MS),
    })
  },
  close: ({ id }, refused) => {
    const { markSent, markRefused } = useReportQueue.getState()
    if (refused) markRefused(id, refused)
    else markSent(id)
  },
})
