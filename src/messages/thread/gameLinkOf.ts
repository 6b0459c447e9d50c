import type { FoundLink, GameLink } from '#/core/rules/gameLinks'

const MAX_OTHER_WORDS = 40

/** The game link in a message, and its other text. Null without a link, with links to several games, or if there is much other text. */
export function gameLinkOf(text: string, links: readonly FoundLink[]): { link: GameLink; rest: string } | null {
  const first = links[0]
  if (!first || new Set(links.map(({ link }) => JSON.stringify(link))).size > 1) return null
  const rest = links.reduceRight((words, { start, end }) => words.slice(0, start) + words.slice(end), text).trim()
  return rest.length <= MAX_OTHER_WORDS ? { link: first.link, rest } : null
}
