import { useSupportDraftsStore } from './ticketDrafts'

/** Sends unsent tickets as soon as there is a connection. The code for that is loaded only if there are any. */
export async function resumeTicketDrafts(): Promise<void> {
  if (useSupportDraftsStore.getState().drafts.length) (await import('./ticketNews')).listenForTickets()
}
