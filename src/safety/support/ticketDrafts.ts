/** The fields of a new ticket. */
export interface TicketFields {
  category: string
  subject: string
  body: string
}

export interface UnsentTicket extends TicketFields {
  /** Identifies it on this phone. */
  tapKey: string
}

export interface TicketDraft extends UnsentTicket {
  /** `waiting`: it is sent by itself. Otherwise the server has refused it for this reason. */
  why: string
}

/** The form in which the user changes it. */
export const draftForm = ({ tapKey }: Pick<UnsentTicket, 'tapKey'>): string => `ticket:${tapKey}`
