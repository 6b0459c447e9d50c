import { buildSettings } from '#/core/build/buildSettings'

const HOST = buildSettings.publicWebHost

/** The games that have invitation links. */
export const INVITE_LINK_GAMES = ['quiz', 'monch', 'monch2', 'ludo', 'football', 'chess', 'yahtzee'] as const
export type InviteLinkGame = (typeof INVITE_LINK_GAMES)[number]

/** A link to a table by its code, or to a game with the user who sends the link. */
export type GameLink = { kind: 'room'; code: string } | { kind: 'invite'; from: number; game: InviteLinkGame }

export interface FoundLink {
  link: GameLink
  start: number
  end: number
}

export const roomLink = (code: string): string => `https://${HOST}/g/${code}`
export const inviteLink = (userId: number | string, game: string): string => `https://${HOST}/game/invite/${userId}/${game}`

/** Reads the part of a link after the host. */
export function parseGameLink(path: string): GameLink | null {
  const way = path.split(/[?#]/, 1)[0]!.split('/').filter(Boolean).join('/')
  const code = /^(?:[gG]|game\/room)\/([0-9]{6})$/.exec(way)?.[1]
  if (code) return { kind: 'room', code }
  const [, from, name] = /^game\/invite\/([0-9]+)\/([^/]+)$/.exec(way) ?? []
  const game = INVITE_LINK_GAMES.find((known) => known === name)
  return game ? { kind: 'invite', from: Number(from), game } : null
}

const PUBLIC_LINK = new RegExp(`(?:kivora://|https?://)?(?:www\\.)?${HOST.replaceAll('.', '\\.')}/(\\S+)`, 'gi')
/** Punctuation after a link that belongs to the sentence around it. The lookbehind keeps the search short in a long row of signs. */
export const CLOSING = /(?<![)\]»،؛.,!?؟])[)\]»،؛.,!?؟]+$/

export function findGameLinks(text: string | null | undefined): FoundLink[] {
  const found: FoundLink[] = []
  for (const { 0: whole, 1: path, index } of (text ?? '').matchAll(PUBLIC_LINK)) {
    const kept = path!.replace(CLOSING, '')
    const link = parseGameLink(kept)
    if (link) found.push({ link, start: index, end: index + whole.length - path!.length + kept.length })
  }
  return found
}
