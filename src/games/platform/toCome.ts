import type { Bilingual } from '#/ui/i18n/locale'
import type { TextKey } from '#/ui/i18n/translate'
import { GAME_NAME_KEYS, gameArtUrl, gameById } from './gameCatalogue'
import { gameScreen } from './gamePaths'

/** Places of the games whose screens are still to come, and what they are called. Whoever builds one takes its line out. */
export const TO_COME: Readonly<Record<string, TextKey>> = {
  '/football': 'game.football',
  '/shop': 'game.shop',
}

export interface ToCome {
  /** Games that are only planned have no text of their own. */
  name: TextKey | Bilingual
  picture?: string
}

/** What an address of the games would lead to, while there is nothing yet. */
export function toComeAt(path: string): ToCome | null {
  const [, place = ''] = path.split(/[/?]/)
  const name = TO_COME[`/${place}`]
  return name ? { name, picture: place === 'shop' ? '/toys/shop.webp' : gameArtUrl(place) } : null
}

/** The same for a game; the quiz is played on the hub and has no address of its own. */
export function toComeOf(game: string): ToCome | null {
  const found = toComeAt(game === 'quiz' ? '/quiz' : `/${gameScreen(game)}`)
  const known = gameById(game)
  return found && known ? { name: GAME_NAME_KEYS[known.id], picture: gameArtUrl(game) } : found
}
