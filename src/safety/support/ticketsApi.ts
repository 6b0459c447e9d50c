/*
 * Sends support tickets and the changes made to them, and mirrors the server's answers in
 * `useTicketsStore`. New tickets go through the `tickets` queue under a `tapKey`, while replying,
 * closing and reopening are direct posts that share `postChange`, which rereads the ticket and the
 * list afterwards. The list is read page by page through `pagedRequests`, a single ticket through
 * `fetchTicket`. `fetchTicket` and `postChange` throw, and the exported actions built on
 * `postChange` turn those errors into values that a screen can show.
 */
import { retryUntilSuccess } from '#/core/net/connection/retry'
import { pagedRequests, requestPage, withFirstPage } from '#/core/net/reading/pagedRequests'
import { apiRequest } from '#/core/net/request/apiClient'
import { ApiError, isRefusal } from '#/core/net/request/apiErrors'
import { type Failure, failureOf, type Outcome } from '#/core/net/request/failure'
import { queuedWrite } from '#/core/net/writing/writeQueue'
import type { UnsentData } from '#/core/session/leaving'
import { dropFormDraft } from '#/core/storage/formDrafts'
import { newId } from '#/lib/newId'
import { fieldsOf, numberOf, readList } from '#/lib/readFields'
import { orElse } from '#/lib/rethrowBug'
import { draftForm, type TicketDraft, type TicketFields, type UnsentTicket } from './ticketDrafts'
import { parseTicket, parseTicketMessage, parseTicketsMeta, type Ticket, type TicketMessage, useTicketsStore } from './ticketsStore'

const REFUSALS = ['ticket_limit', 'reply_limit', 'ticket_closed', 'too_many'] as const
/** Why sending failed. What is `pending` is sent by itself. */
export type TicketError = (typeof REFUSALS)[number] | 'waiting' | Failure

/**
 * Only codes listed in `REFUSALS` become a reason of their own: an `ApiError` with the code
 * `reply_limit` gives 'reply_limit', and everything else is classified by `failureOf`.
 */
const reasonFor = (error: unknown): TicketError =>
  REFUSALS.find((code) => error instanceof ApiError && code === error.code) ?? failureOf(error)

/** Creates an idempotency key, to be used for all attempts of one operation. */
export const newTapKey = newId

const tickets = queuedWrite<UnsentTicket>('ticket', {
  changes: ['tickets'],
  dedupeKey: ({ tapKey }) => tapKey,
  call: ({ category, subject, body }) => ({ path: '/me/tickets', json: { category, subject, body } }),
  // `parseTicket` gives null for a reply without a numeric id. The `!` in `onSuccess` relies on
  // this check.
  isValidResponse: (reply) => parseTicket(fieldsOf(reply).data) !== null,
  onSuccess: (_, reply) => {
    useTicketsStore.getState().receive(parseTicket(fieldsOf(reply).data)!)
    // `receive` changes the rows and the thread but neither `total` nor `meta`, so the counts need
    // a reload.
    void loadTickets()
  },
  onRefused: () => 'stays',
})

/** The tickets that the server hasn't accepted yet, the last one first. */
export const useTicketDrafts = (): TicketDraft[] =>
  tickets
    .useAll()
    .map(({ data, error }) => ({ ...data, why: error ? reasonFor(error) : 'waiting' }))
    .reverse()

type Filed = { ok: true; ticket: Ticket } | { ok: false; why: TicketError }

/** Sends a ticket to support. It is stored on the phone until the server has accepted it. */
export async function createTicket(fields: TicketFields, tapKey: string): Promise<Filed> {
  const { response, refusal } = await tickets.enqueue({ ...fields, tapKey })
  const ticket = parseTicket(fieldsOf(response).data)
  // With neither a ticket nor a refusal the outcome is still open, which is reported as 'waiting'
  // rather than as an error.
  return ticket ? { ok: true, ticket } : { ok: false, why: refusal ? reasonFor(refusal) : 'waiting' }
}

/**
 * Keeps the draft's `tapKey`, so the server and the queue can tell that it is the same ticket. A
 * new key would make it a second one.
 */
export const retryTicketDraft = (draft: TicketDraft): Promise<Filed> => createTicket(draft, draft.tapKey)

export function deleteTicketDraft(draft: TicketDraft): void {
  dropFormDraft(draftForm(draft))
  void tickets.cancel(draft)
}

export const unsentTickets: UnsentData = {
  called: 'leave.tickets',
  count: () => tickets.pending().length + tickets.refused().length,
  send: tickets.send,
}

async function fetchTickets(from: string | null) {
  const { data, meta, cursor } = await requestPage('/me/tickets?limit=20', from, ['tickets'])
  const rows = readList(data, parseTicket)
  // Without a numeric `total` the parsed rows are counted instead, so 7 readable rows give a total
  // of 7.
  return { rows, cursor, total: numberOf(meta.total) ?? rows.length, meta: parseTicketsMeta(meta) }
}

export const { load: loadTickets, loadMore: loadMoreTickets } = pagedRequests({
  fetchPage: fetchTickets,
  getState: () => ({ cursor: useTicketsStore.getState().cursor }),
  // `failed` takes precedence over `loading`. The store then shows an error only if it has no
  // rows; a list that is already there stays.
  setState: ({ loading, failed }) => (failed ? useTicketsStore.getState().failed() : useTicketsStore.getState().setLoading(loading)),
  showFirst: (page) => {
    const { rows, cursor, total, meta } = withFirstPage('rows', useTicketsStore.getState(), page)
    useTicketsStore.getState().reset(rows, cursor, total, meta)
  },
  // `total` and `meta` stay as the first page set them.
  showNext: ({ rows, cursor }) => useTicketsStore.getState().append(rows, cursor),
})

/** The form for a reply in a ticket. */
export const replyForm = (id: number): string => `reply:${id}`

/** Throws the errors of `apiRequest`. */
export async function fetchTicket(id: number): Promise<Ticket | null> {
  const reply = await apiRequest(`/me/tickets/${id}`, { reads: ['tickets'] }).catch((error) => {
    // The ticket is gone, so a half-written reply has nowhere to go. Other errors keep the draft,
    // and all of them are passed on.
    if (error instanceof ApiError && error.status === 404) dropFormDraft(replyForm(id))
    throw error
  })
  const ticket = parseTicket(fieldsOf(reply).data)
  if (ticket) useTicketsStore.getState().receive(ticket)
  // A missing `can_reopen` counts as false here, so a closed ticket without that field loses its
  // reply draft too.
  if (ticket?.status === 'closed' && !ticket.can_reopen) dropFormDraft(replyForm(id))
  return ticket
}

export const loadTicket = (id: number): Promise<Ticket | null> => fetchTicket(id).catch(orElse(null))

/** Reads a ticket again until there is an answer. */
const renewTicket = (id: number): void =>
  void retryUntilSuccess(() =>
    fetchTicket(id).catch((error) => {
      // Throwing makes `retryUntilSuccess` try again. A refusal is swallowed instead, which ends
      // the loop, since asking again would bring the same answer.
      if (!isRefusal(error)) throw error
    }),
  )

/** Sends a change of a ticket, and reloads the ticket afterwards, also if it no longer allows the change. */
async function postChange(id: number, what: string, json?: object, idempotencyKey?: string): Promise<unknown> {
  try {
    const reply = await apiRequest(`/me/tickets/${id}/${what}`, { method: 'POST', changes: ['tickets'], json, idempotencyKey })
    // Neither reload is awaited: the caller gets its reply at once, and the store catches up
    // later.
    renewTicket(id)
    void loadTickets()
    return reply
  } catch (error) {
    if (isRefusal(error)) renewTicket(id)
    throw error
  }
}

type Replied = { ok: true; message: TicketMessage | null } | { ok: false; why: TicketError }

export async function replyToTicket(id: number, body: string, tapKey: string): Promise<Replied> {
  try {
    // Once the post has succeeded the reply counts as sent, even if its message can't be parsed.
    // `message` is then null, and the thread gets it from the reload.
    const message = parseTicketMessage(fieldsOf(await postChange(id, 'reply', { body }, tapKey)).data)
    // The reload may already have brought this message. `addMessage` replaces an entry with the
    // same id, so it doesn't appear twice.
    if (message) useTicketsStore.getState().addMessage(id, message)
    return { ok: true, message }
  } catch (error) {
    return { ok: false, why: reasonFor(error) }
  }
}

export async function closeTicket(id: number): Promise<Outcome> {
  try {
    await postChange(id, 'close')
    // Shows the ticket as closed right away, until the reload brings the server's own values.
    useTicketsStore.getState().patch(id, { status: 'closed', closed_by_staff: false, can_reopen: true })
    return { ok: true }
  } catch (error) {
    return { ok: false, why: failureOf(error) }
  }
}

type Reopened = 'ok' | 'expired' | Failure

export async function reopenTicket(id: number): Promise<Reopened> {
  try {
    await postChange(id, 'reopen')
    return 'ok'
  } catch (error) {
    return error instanceof ApiError && error.code === 'reopen_window' ? 'expired' : failureOf(error)
  }
}

/** Reports a message from the support team. */
export async function reportStaffMessage(id: number, messageId: number, reason: string, note?: string): Promise<Outcome> {
  try {
    // A missing or empty note is left out altogether: a `note` of '' sends just `{ reason }`.
    const json = { reason, ...(note && { note }) }
    const call = { method: 'POST', changes: [], json, once: true } as const
    await apiRequest(`/me/tickets/${id}/messages/${messageId}/report`, call)
    return { ok: true }
  } catch (error) {
    return { ok: false, why: failureOf(error) }
  }
}
