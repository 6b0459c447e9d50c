import type { TextKey } from '#/core/i18n/translate'
import type { FaqId } from './faqEntries'

export interface TicketCategory {
  id: 'payment' | 'account' | 'safety' | 'bug' | 'content' | 'idea' | 'sponsor' | 'other'
  /** The question whose answer may make the ticket unnecessary. */
  faq?: FaqId
  /** The support team reads these tickets first. */
  urgent?: boolean
}

/** The categories of a ticket. */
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

/** The text key of a category's name. Unknown categories count as `other`. */
export const categoryKey = (id: string): TextKey => `ticket.cat.${ticketCategory(id)?.id ?? 'other'}`
