import { type GameId, gameOf } from '#/games/platform/games'
import type { Locale } from '#/ui/i18n/locale'

/** Screenshots of the game in the user's language. */
export function gameScreenshots(game: GameId, locale: Locale): string[] {
  const { art, screenshots } = gameOf(game)!.listing!
  return Array.from({ length: screenshots }, (_, k) => `/game/screens/${locale}/${art}-${k + 1}.webp`)
}
