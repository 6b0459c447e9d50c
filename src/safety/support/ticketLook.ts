import { localizeDigits } from '#/ui/i18n/format'
import type { Locale } from '#/ui/i18n/locale'
import type { Tone } from '#/ui/kit/tones'
import type { Ticket } from './ticketsStore'

/** What the state of a ticket is about. */
export const TICKET_TONES: Record<Ticket['status'], Tone> = { open: 'warning', answered: 'brand', closed: 'success' }

/** What a ticket is called by, running from the left within any sentence. */
export const ticketNumber = ({ number }: Ticket, locale: Locale): string => `\u2066${localizeDigits(number, locale)}\u2069`
