import { buildSettings } from '#/core/build/buildSettings'
import { foldDigits } from '#/core/text/foldDigits'

const HOME = `https://${buildSettings.publicWebHost}`

/** The link for inviting a friend. It contains the inviter's code, and for friends who are members already, the inviter's username. */
export const referralLink = (code: string, username: string | null): string => `${HOME}/i/${code}${username ? `?u=${username}` : ''}`

/** The link to a game room, with the inviter's code. */
export const roomShareLink = (room: string, invite?: string | null): string =>
  `${HOME}/g/${room}${invite ? `?ref=${encodeURIComponent(invite)}` : ''}`

/** Opens the phone's messages app with a prepared text message. */
export const smsInviteUrl = (phone: string, text: string, link: string): string =>
  `sms:${foldDigits(phone).replace(/[^\d+]/g, '')}?body=${encodeURIComponent(`${text} ${link}`)}`
