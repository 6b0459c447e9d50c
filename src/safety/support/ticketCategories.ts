import type { TextKey } from '#/ui/i18n/translate'
import type { FaqId } from './faqEntries'

export interface TicketCategory {
  id: 'payment' | 'account' | 'safety' | 'bug' | 'content' | 'idea' | 'sponsor' | 'other'
  /** The question that may save the ticket. */
  faq?: FaqId
  /** Support reads these first. */
  urgent?: boolean
}

/** What a ticket can be about. */
export const TICKET_CATEGORIES: readonly TicketCategory[] = [
  { id: 'payment', faq: 'payment' },
  { id: 'account', faq: 'number' },
  { id: 'safety', faq: 'harass', urgent: true },
  { id: 'bug' },
  { id: 'content', faq: 'photoRules' },
  { id: 'idea' },
  { id: 'sponsor' },
  { id: 'other' },
]

export const ticketCategory = (id: string): TicketCategory | undefined => TICKET_CATEGORIES.find((category) => category.id === id)

/** Its name. One that this app doesn't know yet counts as something else. */
export const categoryKey = (id: string): TextKey => `ticket.cat.${ticketCategory(id)?.id ?? 'other'}`
