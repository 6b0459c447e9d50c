import { codeWord, trackEvent } from '#/lib/analytics'
import { GAME_HOMES, gameIdOf, gameOf } from './games'

/** An address with one more question, before those that it has. */
function asking(path: string, question: string): string {
  const [place, others] = path.split('?')
  return `${place}?${question}${others ? `&${others}` : ''}`
}

/** The page of a game. For one that this version doesn't know, it says that the app needs an update. */
export const gamePagePath = (game: string): string => `/games/${encodeURIComponent(game)}`

export function matchPath(game: string, matchId: number | string, watch = false): string {
  const known = gameOf(game)
  if (!known) return gamePagePath(game)
  return `${known.home}?match=${encodeURIComponent(matchId)}${watch && known.watched ? '&watch=1' : ''}`
}

/** Where people wait at a table. */
export function roomPath(game: string, roomId: number | string): string {
  const table = gameOf(game)?.table
  return table ? asking(table, `room=${encodeURIComponent(roomId)}`) : lobbyPath(game)
}

/** Where somebody finds opponents for a game. */
export const lobbyPath = (game: string): string => gameOf(game)?.lobby ?? gamePagePath(game)

/** Where an accepted invitation or a taken seat leads: to the match, or to the table while it waits for players. */
export function tablePath({ match, room }: { match?: Place | null; room?: Place | null }): string | null {
  if (match) return matchPath(match.game, match.id)
  return room ? roomPath(room.game, room.id) : null
}
interface Place {
  id: number
  game: string
}

/** Where a game for a cup begins. */
export function cupPlayPath({ id, game }: { id: string; game: string }): string {
  const quick = gameOf(game)?.quick
  return quick ? `${quick}${quick.includes('?') ? '&' : '?'}cup=${encodeURIComponent(id)}` : gamePagePath(game)
}

/** Where an opponent is looked for at once. */
export function seekPath(game: string, cup?: string | number | null): string {
  const quick = gameOf(game)?.quick
  return quick ? asking(quick, cup ? `again=1&cup=${encodeURIComponent(cup)}` : 'again=1') : gamePagePath(game)
}

/** One tap to a game against whoever is there. */
export function quickStart(game: string, navigate: (path: string) => unknown): void {
  trackEvent('game_start', { game: codeWord(gameIdOf(game)), mode: 'quick' })
  navigate(gameOf(game)?.quick ?? gamePagePath(game))
}

/** From the hub, where some games begin with their own page. */
export const startFromHub: typeof quickStart = (game, navigate) => quickStart(game, (path) => navigate(gameOf(game)?.fromHub ?? path))

/** Where a friend is called to a table of one's own; null for games that have no such place. */
export const friendPath = (game: string): string | null => gameOf(game)?.friend ?? null

/** Whether an address lies at or below a place. */
export const isWithin = (path: string, place: string): boolean => path === place || path.startsWith(`${place}/`)

/** Whether somebody is at a game's own screens. The hub isn't one of them. */
export const isAtGame = (path: string): boolean => GAME_HOMES.some((home) => isWithin(path, home))
