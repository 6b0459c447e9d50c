import type { Ticket, TicketMessage } from '#/safety/support/ticketsStore'
import { guardChannel } from '../realtime'
import { type Call, Failure, invalidField, pageOf, route } from '../route'
import { scheduleEvent } from '../town/life'
import type { World } from '../world'
import { notifyUser } from './notifications'
import { holdingsOf } from './session'

const DAY = 24 * 60 * 60_000
const MAX_OPEN = 3
const REPLY_HOURS = { gold: 4, normal: 24 }
const REOPEN_MS = 7 * DAY
/** How many messages a user can send before support answers. */
const MAX_UNANSWERED = 5

export interface FiledTicket extends Ticket {
  by: number
  messages: TicketMessage[]
  closedAt?: number
}
type Here = Pick<Call, 'world' | 'realtime'>

/** Newest first. */
const ticketsOf = (world: World): FiledTicket[] => world.dataOf('tickets', () => [])
export const ticketById = (world: World, id: number): FiledTicket | undefined => ticketsOf(world).find((ticket) => ticket.id === id)

guardChannel('ticket', (world, user, id) => ticketById(world, id)?.by === user.id)

function own({ world, user, params }: Pick<Call, 'world' | 'user' | 'params'>): FiledTicket {
  const ticket = ticketById(world, Number(params.id))
  if (ticket?.by !== user.id) throw new Failure(404, 'not_found')
  return ticket
}

const ticketReply = ({ by, closedAt, ...ticket }: FiledTicket) => ({
  ...ticket,
  messages_count: ticket.messages.length,
  can_reopen: closedAt !== undefined && Date.now() - closedAt < REOPEN_MS,
})
const ticketRow = (ticket: FiledTicket) => ({ ...ticketReply(ticket), messages: undefined })

export function addMessage(world: World, ticket: FiledTicket, message: Partial<TicketMessage>): TicketMessage {
  const added: TicketMessage = { id: world.nextId(), from: 'user', event: null, body: null, at: Date.now(), ...message }
  ticket.messages.push(added)
  ticket.last_reply_at = added.at
  return added
}

/** Support answers or closes the ticket, and the user is notified. */
export function answerTicket(here: Here, ticket: FiledTicket, body: string): void {
  const user = here.world.users.get(ticket.by)
  if (!user || ticket.status === 'closed') return
  const message = addMessage(here.world, ticket, { from: 'staff', body })
  Object.assign(ticket, { status: 'answered', ahead: 0, reading_until: undefined })
  here.realtime.publish(`private-ticket.${ticket.id}`, 'ticket.replied', { ticket_id: ticket.id, message })
  notifyUser(here, user, 'support.reply', { ticketId: ticket.id, number: ticket.number, preview: body })
}

/** Puts the ticket into the queue, from which support answers after a while. */
function queueTicket(world: World, ticket: FiledTicket): void {
  ticket.status = 'open'
  scheduleEvent(world, 'support.turn', 12, { id: ticket.id })
}

export const tickets = [
  route('GET /me/tickets?limit&cursor', (call) => {
    const mine = ticketsOf(call.world).filter(({ by }) => by === call.user.id)
    const { data, meta } = pageOf(mine, call)
    const open = mine.filter(({ status }) => status !== 'closed').length
    const more = { total: mine.length, open_total: open, unread_total: 0, open_max: MAX_OPEN, reply_hours: REPLY_HOURS }
    return { data: data.map(ticketRow), meta: { ...meta, ...more } }
  }),
  route('POST /me/tickets', { category: 'text', subject: 'text:120', body: 'text:2000' }, ({ world, user, body }) => {
    const { category, subject, body: text } = body
    if (subject.length < 2) throw invalidField('subject', 'short')
    if (text.length < 10) throw invalidField('body', 'short')
    const mine = ticketsOf(world).filter(({ by, status }) => by === user.id && status !== 'closed')
    if (mine.length >= MAX_OPEN) throw new Failure(409, 'ticket_limit')
    const isGold = (holdingsOf(user).gold_until ?? 0) > Date.now()
    const id = world.nextId()
    const ticket: FiledTicket = {
      id,
      by: user.id,
      number: String(40_000 + id),
      category,
      subject,
      status: 'open',
      at: Date.now(),
      last_reply_at: Date.now(),
      ahead: isGold || category === 'safety' ? 1 : 4,
      queue_rank: isGold ? 1 : 2,
      eta_hours: isGold ? REPLY_HOURS.gold : REPLY_HOURS.normal,
      messages: [],
    }
    addMessage(world, ticket, { body: text })
    ticketsOf(world).unshift(ticket)
    queueTicket(world, ticket)
    return { data: ticketReply(ticket) }
  }),
  route('GET /me/tickets/:id', (call) => ({ data: ticketReply(own(call)) })),
  route('POST /me/tickets/:id/reply', { body: 'text:2000' }, (call) => {
    const { world, body } = call
    const ticket = own(call)
    if (ticket.status === 'closed') throw new Failure(409, 'ticket_closed')
    const answered = ticket.messages.findLastIndex(({ from }) => from === 'staff')
    if (ticket.messages.length - answered > MAX_UNANSWERED) throw new Failure(409, 'reply_limit')
    const message = addMessage(world, ticket, { body: body.body })
    queueTicket(world, ticket)
    return { data: message }
  }),
  route('POST /me/tickets/:id/close', (call) => {
    const ticket = own(call)
    Object.assign(ticket, { status: 'closed', closedAt: Date.now(), closed_by_staff: false })
  }),
  route('POST /me/tickets/:id/reopen', (call) => {
    const ticket = own(call)
    if (!ticketReply(ticket).can_reopen) throw new Failure(409, 'reopen_window')
    Object.assign(ticket, { closedAt: undefined, closed_by_staff: false })
    addMessage(call.world, ticket, { from: 'system', event: 'reopened' })
    queueTicket(call.world, ticket)
  }),
  route('POST /me/tickets/:id/messages/:message/report', { reason: 'text', 'note?': 'text:300' }, (call) => {
    const { world, user, params, body } = call
    if (!own(call).messages.some(({ id, from }) => id === Number(params.message) && from === 'staff')) throw new Failure(404, 'not_found')
    world.dataOf('staffReports', () => [] as object[]).push({ by: user.id, message: Number(params.message), ...body })
  }),
]
