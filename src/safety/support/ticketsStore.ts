import { create } from 'zustand'
import { useAttentionStore } from '#/core/device/attentionStore'
import { serverNow } from '#/core/net/serverClock'
import { forgetWithOwner } from '#/lib/keptStore'
import { fieldsOf, listOf, numberOf, textOf } from '#/lib/readFields'

export interface TicketMessage {
  id: number
  from: 'user' | 'staff' | 'system'
  /** What happened, in place of something written: `removed`, `reopened`, `closed`… */
  event: string | null
  body: string | null
  at: number
}

/** As the server sends it. A row of the list has no messages. */
export interface Ticket {
  id: number
  /** What people call it by. */
  number: string
  category: string
  subject: string
  /** `open` waits for support. */
  status: 'open' | 'answered' | 'closed'
  at: number
  last_reply_at: number
  /** How many are answered before this one. */
  ahead?: number
  /** 1: it is in the fast lane. */
  queue_rank?: number
  eta_hours?: number
  /** Until then somebody of support reads it. */
  reading_until?: number
  can_reopen?: boolean
  closed_by_staff?: boolean
  close_reason?: string
  messages?: TicketMessage[]
  messages_count?: number
}

interface TicketsMeta {
  openTotal: number
  unreadTotal: number
  /** How many may be open at a time. */
  openMax: number
  /** In how many hours support usually answers. */
  replyHours: { gold?: number; normal?: number }
}

interface TicketsState {
  rows: Ticket[]
  cursor: string | null
  total: number
  meta: TicketsMeta
  state: 'idle' | 'loading' | 'error'
  /** A first answer has come, good or bad. */
  ready: boolean
  /** The tickets that were opened, with their messages. */
  thread: Record<number, Ticket>
  /** The fewest that were ever seen before a ticket: nobody moves back in the queue. */
  floor: Record<number, number>

  reset: (rows: Ticket[], cursor: string | null, total: number, meta: TicketsMeta) => void
  append: (rows: Ticket[], cursor: string | null) => void
  receive: (ticket: Ticket) => void
  patch: (id: number, fields: Partial<Ticket>) => void
  failed: () => void
  setLoading: (loading: boolean) => void
}

const NO_META: TicketsMeta = { openTotal: 0, unreadTotal: 0, openMax: 3, replyHours: {} }

const lowered = (floor: TicketsState['floor'], tickets: readonly Ticket[]) => ({
  ...floor,
  ...Object.fromEntries(tickets.map(({ id, ahead = 0 }) => [id, Math.min(floor[id] ?? ahead, ahead)])),
})
const change = (rows: Ticket[], id: number, fields: Partial<Ticket>) => rows.map((row) => (row.id === id ? { ...row, ...fields } : row))

export const useTicketsStore = create<TicketsState>()((set) => ({
  rows: [],
  cursor: null,
  total: 0,
  meta: NO_META,
  state: 'idle',
  ready: false,
  thread: {},
  floor: {},

  reset: (rows, cursor, total, meta) =>
    set(({ floor }) => ({ rows, cursor, total, meta, state: 'idle', ready: true, floor: lowered(floor, rows) })),
  append: (more, cursor) =>
    set(({ rows }) => ({ rows: [...rows, ...more.filter(({ id }) => !rows.some((row) => row.id === id))], cursor, state: 'idle' })),
  receive: (ticket) =>
    set(({ rows, thread, floor }) => ({
      rows: rows.some(({ id }) => id === ticket.id) ? change(rows, ticket.id, ticket) : [ticket, ...rows],
      thread: { ...thread, [ticket.id]: { ...thread[ticket.id], ...ticket } },
      floor: lowered(floor, [ticket]),
      state: 'idle',
      ready: true,
    })),
  patch: (id, fields) =>
    set(({ rows, thread }) => {
      const held = thread[id]
      return { rows: change(rows, id, fields), thread: held ? { ...thread, [id]: { ...held, ...fields } } : thread }
    }),
  failed: () => set(({ rows }) => ({ state: rows.length ? 'idle' : 'error', ready: true })),
  setLoading: (loading) => set({ state: loading ? 'loading' : 'idle' }),
}))
forgetWithOwner(useTicketsStore)

useTicketsStore.subscribe(({ meta: { openTotal } }) => {
  if (openTotal !== useAttentionStore.getState().tickets) useAttentionStore.setState({ tickets: openTotal })
})

const booleanOf = (value: unknown) => (typeof value === 'boolean' ? value : undefined)
const oneOf = <T extends string>(value: unknown, known: readonly T[]): T => known.find((one) => one === value) ?? known[0]!

export function messageOf(value: unknown): TicketMessage | null {
  const { id, from, event, body, at } = fieldsOf(value)
  if (numberOf(id) === null) return null
  return {
    id: id as number,
    from: oneOf(from, ['system', 'staff', 'user']),
    event: textOf(event),
    body: textOf(body),
    at: numberOf(at) ?? serverNow(),
  }
}

/** What it doesn't tell is left out, so that it hides nothing that is known. */
export function ticketOf(value: unknown): Ticket | null {
  const told = fieldsOf(value)
  const id = numberOf(told.id)
  if (id === null) return null
  const at = numberOf(told.at) ?? serverNow()
  const ticket: Ticket = {
    id,
    number: String(told.number ?? id),
    category: textOf(told.category) ?? 'other',
    subject: textOf(told.subject) ?? '',
    status: oneOf(told.status, ['open', 'answered', 'closed']),
    at,
    last_reply_at: numberOf(told.last_reply_at) ?? at,
    ahead: numberOf(told.ahead) ?? undefined,
    queue_rank: numberOf(told.queue_rank) ?? undefined,
    eta_hours: numberOf(told.eta_hours) ?? undefined,
    reading_until: numberOf(told.reading_until) ?? undefined,
    can_reopen: booleanOf(told.can_reopen),
    closed_by_staff: booleanOf(told.closed_by_staff),
    close_reason: textOf(told.close_reason) ?? undefined,
    messages: listOf<object>(told.messages, 'object')?.flatMap((message) => messageOf(message) ?? []),
    messages_count: numberOf(told.messages_count) ?? undefined,
  }
  return Object.fromEntries(Object.entries(ticket).filter(([, field]) => field !== undefined)) as unknown as Ticket
}

export function metaOf(value: unknown): TicketsMeta {
  const { open_total, unread_total, open_max, reply_hours } = fieldsOf(value)
  const { gold, normal } = fieldsOf(reply_hours)
  return {
    openTotal: numberOf(open_total) ?? NO_META.openTotal,
    unreadTotal: numberOf(unread_total) ?? NO_META.unreadTotal,
    openMax: numberOf(open_max) ?? NO_META.openMax,
    replyHours: { gold: numberOf(gold) ?? undefined, normal: numberOf(normal) ?? undefined },
  }
}
