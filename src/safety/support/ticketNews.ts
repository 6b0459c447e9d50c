import { isTemporary } from '#/core/net/failure'
import {
  isRealtimeConnected,
  onChannelReady,
  onRealtimeEvent,
  type RealtimeEvent,
  unwatchChannel,
  watchChannel,
} from '#/core/realtime/socket'
import { numberOf } from '#/lib/readFields'
import { useSupportDraftsStore } from './ticketDrafts'
import { loadTicket, loadTickets, refreshTickets, retryTicketDraft } from './ticketsApi'
import { messageOf, useTicketsStore } from './ticketsStore'

function takeReply(id: number, told: unknown): void {
  const { thread, patch } = useTicketsStore.getState()
  const message = messageOf(told)
  const held = thread[id]
  if (message && held) {
    const messages = [...(held.messages ?? []).filter((other) => other.id !== message.id), message]
    patch(id, { messages, messages_count: messages.length, status: 'answered', last_reply_at: message.at })
    // An event changes the ticket itself, for example by closing it.
    if (message.event) void loadTicket(id)
  }
  void refreshTickets()
}

function hear({ name, ticket_id, message, until }: RealtimeEvent): void {
  const id = numberOf(ticket_id)
  if (id === null) return
  if (name === 'ticket.replied') takeReply(id, message)
  else if (name === 'ticket.viewing') useTicketsStore.getState().patch(id, { reading_until: numberOf(until) ?? 0 })
}

/** Sends a ticket that failed for the moment, or because there was no account yet. */
function sendWaiting(): void {
  const draft = useSupportDraftsStore.getState().drafts.find(({ why }) => why && (isTemporary(why) || why === 'account'))
  if (draft) void retryTicketDraft(draft)
}

let listening = false

/** Starts to apply the support team's changes to tickets, and sends unsent tickets when there is a connection. */
export function listenForTickets(): void {
  if (listening) return
  listening = true
  onRealtimeEvent((_, event) => hear(event))
  onChannelReady(() => {
    void loadTickets()
    sendWaiting()
  })
  if (isRealtimeConnected()) sendWaiting()
}

/** Subscribes to the events of one ticket. Returns a function that unsubscribes. */
export function watchTicket(id: number): () => void {
  const channel = `private-ticket.${id}`
  watchChannel(channel)
  return () => unwatchChannel(channel)
}
