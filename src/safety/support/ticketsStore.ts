import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { useAttentionStore } from '#/core/device/attentionStore'
import { joinEntries } from '#/core/net/reading/pagedRequests'
import { resetPerUser } from '#/core/storage/persistedStore'
import { fieldsOf, listOf, numberOf, textOf } from '#/lib/readFields'

export interface TicketMessage {
  id: number
  from: 'user' | 'staff' | 'system'
  /** Set instead of a text if something happened to the ticket: `removed`, `reopened`, `closed`… */
  event: string | null
  body: string | null
  at: number
}

/** A ticket in the server's format. In lists, `messages` is missing. */
export interface Ticket {
  id: number
  /** The number that is shown to users. */
  number: string
  category: string
  subject: string
  /** `open`: waits for the support team. */
  status: 'open' | 'answered' | 'closed'
  at: number
  last_reply_at: number
  /** How many tickets are ahead in the queue. */
  ahead?: number
  /** 1 means that it has priority. */
  queue_rank?: number
  eta_hours?: number
  /** Until when a member of the support team is reading it. */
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
  /** How many tickets a user can have open at the same time. */
  openMax: number
  /** How many hours a reply usually takes. */
  replyHours: { gold?: number; normal?: number }
}

interface TicketsState {
  rows: Ticket[]
  cursor: string | null
  total: number
  meta: TicketsMeta
  state: 'idle' | 'loading' | 'error'
  /** The first request has finished, successfully or not. */
  ready: boolean
  /** Tickets that the user has opened, with their messages. */
  thread: Record<number, Ticket>

  reset: (rows: Ticket[], cursor: string | null, total: number, meta: TicketsMeta) => void
  append: (rows: Ticket[], cursor: string | null) => void
  receive: (ticket: Ticket) => void
  patch: (id: number, fields: Partial<Ticket>) => void
  /** Adds a message to a loaded ticket, once. */
  addMessage: (id: number, message: TicketMessage) => void
  failed: () => void
  setLoading: (loading: boolean) => void
}

const NO_META: TicketsMeta = { openTotal: 0, unreadTotal: 0, openMax: 3, replyHours: {} }

const updateRow = (rows: Ticket[], id: number, fields: Partial<Ticket>) => rows.map((row) => (row.id === id ? { ...row, ...fields } : row))

export const useTicketsStore = create<TicketsState>()((set, get) => ({
  rows: [],
  cursor: null,
  total: 0,
  meta: NO_META,
  state: 'idle',
  ready: false,
  thread: {},

  reset: (rows, cursor, total, meta) => set({ rows, cursor, total, meta, state: 'idle', ready: true }),
  append: (more, cursor) => set(({ rows }) => ({ rows: joinEntries(rows, more), cursor, state: 'idle' })),
  receive: (ticket) =>
    set(({ rows, thread }) => ({
      rows: rows.some(({ id }) => id === ticket.id) ? updateRow(rows, ticket.id, ticket) : [ticket, ...rows],
      thread: { ...thread, [ticket.id]: { ...thread[ticket.id], ...ticket } },
      state: 'idle',
      ready: true,
    })),
  patch: (id, fields) =>
    set(({ rows, thread }) => {
      const ticket = thread[id]
      return { rows: updateRow(rows, id, fields), thread: ticket ? { ...thread, [id]: { ...ticket, ...fields } } : thread }
    }),
  addMessage: (id, message) => {
    const { thread, patch } = get()
    if (!thread[id]) return
    const messages = [...(thread[id].messages ?? []).filter((other) => other.id !== message.id), message]
    patch(id, { messages, messages_count: messages.length, last_reply_at: message.at })
  },
  failed: () => set(({ rows }) => ({ state: rows.length ? 'idle' : 'error', ready: true })),
  setLoading: (loading) => set({ state: loading ? 'loading' : 'idle' }),
}))
resetPerUser(useTicketsStore)

useTicketsStore.subscribe(({ meta: { openTotal } }) => {
  if (openTotal !== useAttentionStore.getState().tickets) useAttentionStore.setState({ tickets: openTotal })
})

const parseBoolean = (value: unknown) => (typeof value === 'boolean' ? value : undefined)
const parseChoice = <T extends string>(value: unknown, known: readonly T[]): T => known.find((choice) => choice === value) ?? known[0]!

export function parseTicketMessage(value: unknown): TicketMessage | null {
  const { id, from, event, body, at } = fieldsOf(value)
  if (numberOf(id) === null) return null
  return {
    id: id as number,
    from: parseChoice(from, ['system', 'staff', 'user']),
    event: textOf(event),
    body: textOf(body),
    at: numberOf(at) ?? serverNow(),
  }
}

/** Missing fields are left out of the result, so that they don't overwrite known values. */
export function parseTicket(value: unknown): Ticket | null {
  const fields = fieldsOf(value)
  const id = numberOf(fields.id)
  if (id === null) return null
  const at = numberOf(fields.at) ?? serverNow()
  const ticket: Ticket = {
    id,
    number: String(fields.number ?? id),
    category: textOf(fields.category) ?? 'other',
    subject: textOf(fields.subject) ?? '',
    status: parseChoice(fields.status, ['open', 'answered', 'closed']),
    at,
    last_reply_at: numberOf(fields.last_reply_at) ?? at,
    ahead: numberOf(fields.ahead) ?? undefined,
    queue_rank: numberOf(fields.queue_rank) ?? undefined,
    eta_hours: numberOf(fields.eta_hours) ?? undefined,
    reading_until: numberOf(fields.reading_until) ?? undefined,
    can_reopen: parseBoolean(fields.can_reopen),
    closed_by_staff: fields.closed_by_staff === true,
    close_reason: textOf(fields.close_reason) ?? undefined,
    messages: listOf<object>(fields.messages, 'object')?.flatMap((message) => parseTicketMessage(message) ?? []),
    messages_count: numberOf(fields.messages_count) ?? undefined,
  }
  return Object.fromEntries(Object.entries(ticket).filter(([, field]) => field !== undefined)) as unknown as Ticket
}

export function parseTicketsMeta(value: unknown): TicketsMeta {
  const { open_total, unread_total, open_max, reply_hours } = fieldsOf(value)
  const { gold, normal } = fieldsOf(reply_hours)
  return {
    openTotal: numberOf(open_total) ?? NO_META.openTotal,
    unreadTotal: numberOf(unread_total) ?? NO_META.unreadTotal,
    openMax: numberOf(open_max) ?? NO_META.openMax,
    replyHours: { gold: numberOf(gold) ?? undefined, normal: numberOf(normal) ?? undefined },
  }
}
