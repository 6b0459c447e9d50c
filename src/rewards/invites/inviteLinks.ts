import { buildSettings } from '#/lib/buildSettings'

const HOME = `https://${buildSettings.publicWebHost}`

/** The link that brings a friend, and says who sent it. */
export const referralLink = (code: string): string => `${HOME}/i/${code}`

/** Leads to a table of a game, and says who sent it. */
export const roomShareLink = (room: string, invite?: string | null): string =>
  `${HOME}/g/${room}${invite ? `?ref=${encodeURIComponent(invite)}` : ''}`

/** A text message to one number, written and ready to send. */
export const smsInviteUrl = (phone: string, text: string, link: string): string =>
  `sms:${phone.replace(/[^\d+]/g, '')}?body=${encodeURIComponent(`${text} ${link}`)}`
