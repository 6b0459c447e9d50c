import { ApiError, anyReply, apiRequest, type Fate, isRefusal, newOperation } from '#/core/net/apiClient'
import { type Failure, failureOf, type Outcome } from '#/core/net/failure'
import type { UnsentData } from '#/core/net/leaving'
import { retryUntilAnswered } from '#/core/net/retry'
import { serverNow } from '#/core/net/serverClock'
import { sharedRead } from '#/core/net/sharedRead'
import { fromServer, hasOnlySamples } from '#/core/net/withoutAccount'
import { dropFormDraft } from '#/lib/formDrafts'
import { newId } from '#/lib/newId'
import { fieldsOf, idOf, numberOf, readList } from '#/lib/readFields'
import { type TicketDraft, type TicketFields, useSupportDraftsStore } from './ticketDrafts'
import { messageOf, metaOf, type Ticket, type TicketMessage, ticketOf, useTicketsStore } from './ticketsStore'

const REFUSALS = ['ticket_limit', 'reply_limit', 'ticket_closed', 'too_many', 'sanctioned'] as const
/** Why sending failed. `sanctioned` has its own sheet. */
export type TicketError = (typeof REFUSALS)[number] | Failure

const whyOf = (error: unknown): TicketError => REFUSALS.find((code) => error instanceof ApiError && code === error.code) ?? failureOf(error)

/** Creates an idempotency key, to be used for all attempts of one operation. */
export const newTapKey = newId

type Filed = { ok: true; ticket: Ticket } | { ok: false; why: TicketError }

/** Sends a ticket to support. It is stored on the phone until the server has accepted it. */
export async function createTicket({ category, subject, body }: TicketFields, tapKey: string): Promise<Filed> {
  const { drafts, keep, mark, drop } = useSupportDraftsStore.getState()
  const json = { category, subject, body }
  const held = drafts.find((draft) => draft.tapKey === tapKey) ?? { key: tapKey, at: serverNow(), tries: 0, why: null }
  keep({ ...held, ...json, tapKey })
  function fail(why: TicketError): Filed {
    mark(tapKey, why)
    return { ok: false, why }
  }
  const send = () => apiRequest('/me/tickets', { method: 'POST', json, idempotencyKey: held.key })
  const ticket = await fromServer<Ticket | TicketError>('account', async () => ticketOf(fieldsOf(await send()).data) ?? 'server', whyOf)
  if (typeof ticket === 'string') return fail(ticket)
  drop(tapKey)
  useTicketsStore.getState().receive(ticket)
  void refreshTickets()
  return { ok: true, ticket }
}

export const retryTicketDraft = (draft: TicketDraft): Promise<Filed> => createTicket(draft, draft.tapKey)

export const ticketsWait: UnsentData = {
  called: 'leave.tickets',
  count: () => useSupportDraftsStore.getState().drafts.length,
  send: () => Promise.all(useSupportDraftsStore.getState().drafts.map(retryTicketDraft)),
}

async function readPage(query = '') {
  const { data, meta } = fieldsOf(await apiRequest(`/me/tickets?limit=20${query}`))
  const rows = readList(data, ticketOf)
  return { rows, meta: fieldsOf(meta), cursor: idOf(fieldsOf(meta).cursor) }
}

export async function loadTickets(): Promise<boolean> {
  // Without an account, there is nothing to load.
  if (hasOnlySamples()) return true
  const { setLoading, reset, failed } = useTicketsStore.getState()
  setLoading(true)
  const page = await readPage().catch(() => null)
  if (!page) {
    failed()
    return false
  }
  const { rows, meta, cursor } = page
  reset(rows, cursor, numberOf(meta.total) ?? rows.length, metaOf(meta))
  return true
}

/** Reloads the list after a change. Concurrent calls share one request. */
export const refreshTickets = sharedRead(loadTickets)

export async function loadMoreTickets(): Promise<void> {
  const { cursor, state, setLoading, append, failed } = useTicketsStore.getState()
  if (!cursor || state === 'loading') return
  const read = async () => {
    setLoading(true)
    const page = await readPage(`&cursor=${encodeURIComponent(cursor)}`)
    append(page.rows, page.cursor)
  }
  await fromServer(undefined, read, failed)
}

/** The form for a reply in a ticket. */
export const replyForm = (id: number): string => `reply:${id}`

/** Throws the errors of `apiRequest`. */
export function readTicket(id: number): Promise<Ticket | null> {
  const read = async () => {
    const ticket = ticketOf(fieldsOf(await apiRequest(`/me/tickets/${id}`)).data)
    if (ticket) useTicketsStore.getState().receive(ticket)
    if (ticket?.status === 'closed' && !ticket.can_reopen) dropFormDraft(replyForm(id))
    return ticket
  }
  return fromServer(null, read, (error) => {
    if (error instanceof ApiError && error.status === 404) dropFormDraft(replyForm(id))
    throw error
  })
}

export const loadTicket = (id: number): Promise<Ticket | null> => readTicket(id).catch(() => null)

/** Reads a ticket again until there is an answer. */
const renewTicket = (id: number): void =>
  void retryUntilAnswered(() =>
    readTicket(id).catch((error) => {
      if (!isRefusal(error)) throw error
    }),
  )

/** Sends a change of a ticket, and reloads the ticket afterwards, also if it no longer allows the change. */
async function change(
  id: number,
  what: string,
  json?: object,
  fate: Fate = { once: newOperation(), isAnswer: anyReply },
): Promise<unknown> {
  try {
    const reply = await apiRequest(`/me/tickets/${id}/${what}`, { method: 'POST', json, ...fate })
    renewTicket(id)
    void refreshTickets()
    return reply
  } catch (error) {
    if (isRefusal(error)) renewTicket(id)
    throw error
  }
}

type Replied = { ok: true; message: TicketMessage | null } | { ok: false; why: TicketError }

export function replyToTicket(id: number, body: string, tapKey: string): Promise<Replied> {
  const send = async (): Promise<Replied> => {
    const message = messageOf(fieldsOf(await change(id, 'reply', { body }, { idempotencyKey: tapKey })).data)
    if (message) useTicketsStore.getState().addMessage(id, message)
    return { ok: true, message }
  }
  return fromServer<Replied>({ ok: false, why: 'account' }, send, (error) => ({ ok: false, why: whyOf(error) }))
}

const NO_ACCOUNT = { ok: false, why: 'account' } as const
const failed = (error: unknown): Outcome => ({ ok: false, why: failureOf(error) })

export function closeTicket(id: number): Promise<Outcome> {
  const close = async (): Promise<Outcome> => {
    await change(id, 'close')
    useTicketsStore.getState().patch(id, { status: 'closed', closed_by_staff: false, can_reopen: true })
    return { ok: true }
  }
  return fromServer<Outcome>(NO_ACCOUNT, close, failed)
}

type Reopened = 'ok' | 'expired' | Failure

export function reopenTicket(id: number): Promise<Reopened> {
  const reopen = async (): Promise<Reopened> => {
    await change(id, 'reopen')
    return 'ok'
  }
  return fromServer<Reopened>('account', reopen, (error) =>
    error instanceof ApiError && error.code === 'reopen_window' ? 'expired' : failureOf(error),
  )
}

/** Reports a message from the support team. */
export function reportStaffMessage(id: number, messageId: number, reason: string, note?: string): Promise<Outcome> {
  const report = async (): Promise<Outcome> => {
    const json = { reason, ...(note && { note }) }
    const call = { method: 'POST', json, once: 'ever', isAnswer: anyReply } as const
    await apiRequest(`/me/tickets/${id}/messages/${messageId}/report`, call)
    return { ok: true }
  }
  return fromServer<Outcome>(NO_ACCOUNT, report, failed)
}
