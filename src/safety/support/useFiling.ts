import { useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { dropFormDraft } from '#/core/storage/formDrafts'
import type { TicketDraft, TicketFields } from './ticketDrafts'
import { createTicket, newTapKey, useTicketDrafts } from './ticketsApi'
import { type Ticket, useTicketsStore } from './ticketsStore'

export type Filing = { tapKey: string; fields: TicketFields } & (
  | { state: 'sending' }
  | { state: 'filed'; ticket: Ticket }
  | { state: 'failed'; why: TicketDraft['why'] }
)

/**
 * Sends the ticket that was written in a form. It stays the same ticket until `clear` is called. `known`: the `tapKey` of an unsent ticket
 * that the user has corrected.
 */
export function useFiling(form: string, known?: string) {
  const [filing, setFiling] = useState<Filing | null>(null)
  const draft = useTicketDrafts().find(({ tapKey }) => tapKey === filing?.tapKey)
  const newest = useTicketsStore(({ rows }) => rows[0])

  async function send(fields: TicketFields): Promise<void> {
    haptic('medium')
    const tapKey = filing?.tapKey ?? known ?? newTapKey()
    setFiling({ tapKey, fields, state: 'sending' })
    const sending = createTicket(fields, tapKey)
    // The ticket itself is stored now, until the server has accepted it.
    dropFormDraft(form)
    const outcome = await sending
    haptic(outcome.ok ? 'success' : 'error')
    // The sheet may have been closed and opened for another ticket.
    setFiling((now) => {
      if (now?.tapKey !== tapKey) return now
      return { tapKey, fields, ...(outcome.ok ? { state: 'filed', ticket: outcome.ticket } : { state: 'failed', why: outcome.why }) }
    })
  }

  /** A waiting ticket is sent by itself, perhaps while its sheet is open. */
  function getLatest(): Filing | null {
    if (filing?.state !== 'failed' || filing.why !== 'waiting') return filing
    if (draft) return { ...filing, why: draft.why }
    return newest ? { ...filing, state: 'filed', ticket: newest } : filing
  }

  return { filing: getLatest(), send, sendAgain: () => filing && send(filing.fields), clear: () => setFiling(null) }
}
