import { localizeDigits } from '#/core/i18n/format'
import type { Locale } from '#/core/i18n/locale'
import type { Tone } from '#/ui/kit/tones'
import type { Ticket } from './ticketsStore'

/** The colour of each ticket state. */
export const TICKET_TONES: Record<Ticket['status'], Tone> = { open: 'warning', answered: 'brand', closed: 'success' }

/** The ticket's number, which stays left-to-right in any text. */
export const ticketNumber = ({ number }: Ticket, locale: Locale): string => `\u2066${localizeDigits(number, locale)}\u2069`
