import type { Locale } from '#/ui/i18n/locale'
import { type GameId, gameById } from '../gameCatalogue'

/** How many pictures there are of a game at play, by the name of its art. `scripts/screenshots.mjs` takes them. */
const SCREENSHOTS: Readonly<Record<string, number>> = { football: 2, monch: 1, quiz: 1 }

/** The game at play, in the language of whoever looks. */
export function gameScreenshots(game: GameId, locale: Locale): string[] {
  const { art } = gameById(game)!
  return Array.from({ length: SCREENSHOTS[art] ?? 0 }, (_, k) => `/game/screens/${locale}/${art}-${k + 1}.webp`)
}
