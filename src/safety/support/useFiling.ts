import { useState } from 'react'
import { haptic } from '#/core/device/haptics'
import type { TicketFields } from './ticketDrafts'
import { createTicket, newTapKey, type TicketError } from './ticketsApi'
import type { Ticket } from './ticketsStore'

export type Filing = { tapKey: string } & (
  | { state: 'sending' }
  | { state: 'filed'; ticket: Ticket }
  | { state: 'failed'; why: TicketError }
)

/** Sends a ticket from a sheet. All attempts use the same key until `clear` is called. */
export function useFiling() {
  const [filing, setFiling] = useState<Filing | null>(null)

  async function send(fields: TicketFields): Promise<void> {
    haptic('medium')
    const tapKey = filing?.tapKey ?? newTapKey()
    setFiling({ tapKey, state: 'sending' })
    const outcome = await createTicket(fields, tapKey)
    haptic(outcome.ok ? 'success' : 'error')
    // The sheet may have been closed and opened for another ticket.
    setFiling((now) => {
      if (now?.tapKey !== tapKey) return now
      return outcome.ok ? { tapKey, state: 'filed', ticket: outcome.ticket } : { tapKey, state: 'failed', why: outcome.why }
    })
  }

  return { filing, send, clear: () => setFiling(null) }
}
