import { useSupportDraftsStore } from './ticketDrafts'

/** Tickets that were left unsent go out with the next connection. Who has none needs no code for them yet. */
export async function resumeTicketDrafts(): Promise<void> {
  if (useSupportDraftsStore.getState().drafts.length) (await import('./ticketNews')).listenForTickets()
}
