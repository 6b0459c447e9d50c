import type { TextKey } from '#/core/i18n/translate'
import { FAILURE_TEXTS } from '#/core/net/request/failure'
import type { TicketDraft } from './ticketDrafts'

const ERRORS = new Map<string, TextKey>([
  ...Object.entries(FAILURE_TEXTS),
  ['ticket_limit', 'ticket.limit'],
  ['reply_limit', 'ticket.replyLimit'],
  ['ticket_closed', 'ticket.closedAlready'],
  ['too_many', 'ticket.send.tooMany'],
  ['refused', 'ticket.send.refused'],
])
const CLOSE_REASONS = new Map<string, TextKey>([
  ['resolved', 'ticket.reason.resolved'],
  ['duplicate', 'ticket.reason.duplicate'],
  ['no_reply', 'ticket.reason.noReply'],
])

/** The reason why a ticket or reply wasn't sent. Not every code has a text. */
export const ticketErrorKey = (code: string): TextKey | undefined => ERRORS.get(code)
export const ticketCloseReasonKey = (reason: string | null | undefined): TextKey | undefined => CLOSE_REASONS.get(reason ?? '')

/** The state of a ticket after a failed attempt. One that is sent again by itself may have arrived, so it isn't called unsent. */
export const unsentKey = ({ why }: Pick<TicketDraft, 'why'>): TextKey => (why === 'waiting' ? 'chat.state.held' : 'ticket.send.failed')

/** The bar that shows how many tickets are ahead in the queue. */
export const QUEUE_BAR_SEGMENTS = 6
