import type { Locale } from '#/core/i18n/locale'
import { type GameId, gameOf } from '#/games/platform/games'

/** Screenshots of the game in the user's language. */
export function gameScreenshots(game: GameId, locale: Locale): string[] {
  return gameOf(game)!.listing!.screenshots.map((name) => `/game/screens/${locale}/${name}.webp`)
}
