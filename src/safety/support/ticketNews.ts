import { noteChange } from '#/core/net/request/topics'
import { afterEventGap, onChannelReady, onRealtimeEvent, type RealtimeEvent, unwatchChannel, watchChannel } from '#/core/realtime/socket'
import { numberOf } from '#/lib/readFields'
import { loadTicket, loadTickets } from './ticketsApi'
import { parseTicketMessage, useTicketsStore } from './ticketsStore'

function applyReply(id: number, payload: unknown): void {
  // A response that is on its way may lack the reply.
  noteChange('tickets')
  const { thread, addMessage, patch } = useTicketsStore.getState()
  const message = parseTicketMessage(payload)
  if (message && thread[id]) {
    addMessage(id, message)
    patch(id, { status: 'answered' })
    // An event changes the ticket itself, for example by closing it.
    if (message.event) void loadTicket(id)
  }
  void loadTickets(true)
}

function handleEvent({ name, ticket_id, message, until }: RealtimeEvent): void {
  const id = numberOf(ticket_id)
  if (id === null) return
  if (name === 'ticket.replied') applyReply(id, message)
  else if (name === 'ticket.viewing') useTicketsStore.getState().patch(id, { reading_until: numberOf(until) ?? 0 })
}

let listening = false

/** Starts to apply the support team's changes to tickets. */
export function listenForTickets(): void {
  if (listening) return
  listening = true
  onRealtimeEvent((_, event) => handleEvent(event))
  afterEventGap(() => void loadTickets())
}

/** Subscribes to the events of one ticket, and reads it again after every gap between them. Returns a function that unsubscribes. */
export function watchTicket(id: number): () => void {
  const channel = `private-ticket.${id}`
  const stop = onChannelReady(() => void loadTicket(id), channel)
  watchChannel(channel)
  return () => {
    stop()
    unwatchChannel(channel)
  }
}
