import type { Bilingual } from '#/core/i18n/locale'
import type { TextKey } from '#/core/i18n/translate'
import { includesFolded } from '#/core/text/match'
import { GAME_CATALOGUE, type GameEntry, type GameShelf, gameById } from '#/games/platform/gameCatalogue'
import type { AnyGameId } from '#/games/platform/games'
import { normalizeGameSearch, SHELF_LABELS, upcomingShelf } from '../gameShelves'

/** The fields of an upcoming game for sorting and searching. */
interface Planned {
  state: string
  title: Bilingual
  votes: number
  players: readonly [least: number, most: number]
}

const LIST = 3

/** The best rated games. If fewer than two are rated, the ones with the most players. */
export function favoriteGames(entries: readonly GameEntry[]): { games: GameEntry[]; by: 'stars' | 'players' } {
  const rated = entries.filter(({ rating }) => rating !== null && rating.count > 0)
  if (rated.length > 1) {
    const games = rated.sort((a, b) => b.rating!.avg - a.rating!.avg || b.rating!.count - a.rating!.count).slice(0, LIST)
    return { games, by: 'stars' }
  }
  const played = entries.filter(({ players }) => (players ?? 0) > 0).sort((a, b) => b.players! - a.players!)
  return { games: played.slice(0, LIST), by: 'players' }
}

/** The games that are being played now, the busiest first. */
export const liveGames = (entries: readonly GameEntry[]): GameEntry[] =>
  entries.filter(({ live }) => (live ?? 0) > 0).sort((a, b) => b.live! - a.live!)

/** New games first, then the busiest. */
export const gamesOnShelf = (entries: readonly GameEntry[], shelf: GameShelf): GameEntry[] =>
  entries
    .filter(({ id }) => gameById(id)!.shelf === shelf)
    .sort((a, b) => Number(b.isNew) - Number(a.isNew) || (b.live ?? 0) - (a.live ?? 0))

/** Of the games that are open for votes, the one with the most, and its share in percent. Null if there is none. */
export function leadingGame<Game extends Planned>(games: readonly Game[]): { game: Game; percent: number } | null {
  const open = games.filter(({ state }) => state === 'listed')
  if (!open.length) return null
  const all = open.reduce((sum, { votes }) => sum + votes, 0)
  const game = open.reduce((best, next) => (next.votes > best.votes ? next : best))
  return { game, percent: Math.round((game.votes / (all || 1)) * 100) }
}

/** For the search, which finds games in both languages although only the texts of one are loaded. */
export const GAME_NAMES: Readonly<Record<AnyGameId, readonly [fa: string, en: string, ...others: string[]]>> = {
  quiz: ['کوییز', 'Quiz'],
  monch: ['منچ', 'Ludo', 'لودو'],
  monch2: ['منچ دو نفره', 'Ludo Duel', 'لودو دو نفره'],
  football: ['فوتبال', 'Football'],
  chess: ['شطرنج', 'Chess'],
  yahtzee: ['یاتزی', 'Yahtzee'],
  nard: ['تخته‌نرد', 'Backgammon'],
}

export function fitsQuery(query: string, ...texts: string[]): boolean {
  const wanted = normalizeGameSearch(query)
  return texts.some((text) => includesFolded(normalizeGameSearch(text), wanted))
}

/** Finds games by name or category. `translate` translates a text key into the language of the screen. */
export function findGames<Game extends Planned>(
  query: string,
  entries: readonly GameEntry[],
  planned: readonly Game[],
  translate: (key: TextKey) => string,
): { games: GameEntry[]; soon: Game[] } {
  const isMatching = (...texts: string[]) => fitsQuery(query, ...texts)
  const shelfOf = (id: GameEntry['id']) => GAME_CATALOGUE.find((game) => game.id === id)!.shelf
  return {
    games: entries.filter(({ id }) => isMatching(...GAME_NAMES[id], id, translate(SHELF_LABELS[shelfOf(id)]))),
    soon: planned.filter((game) => isMatching(game.title.fa, game.title.en, translate(SHELF_LABELS[upcomingShelf(game)]))),
  }
}
