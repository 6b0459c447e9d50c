import { codeWord, trackEvent } from '#/lib/analytics'
import { isPathWithin } from '#/lib/isPathWithin'
import { GAME_HOMES, gameIdOf, gameOf } from './games'

/** Adds a query parameter before the existing ones. */
function addQuery(path: string, question: string): string {
  const [place, others] = path.split('?')
  return `${place}?${question}${others ? `&${others}` : ''}`
}

/** The page of a game. For a game that this version doesn't know, the page asks the user to update the app. */
export const gamePagePath = (game: string): string => `/games/${encodeURIComponent(game)}`

export function matchPath(game: string, matchId: number | string, watch = false): string {
  const known = gameOf(game)
  if (!known) return gamePagePath(game)
  return `${known.home}?match=${encodeURIComponent(matchId)}${watch && known.watched ? '&watch=1' : ''}`
}

/** Where players wait at a table. */
export function roomPath(game: string, roomId: number | string): string {
  const table = gameOf(game)?.table
  return table ? addQuery(table, `room=${encodeURIComponent(roomId)}`) : lobbyPath(game)
}

/** Where the user finds opponents for a game. */
export const lobbyPath = (game: string): string => gameOf(game)?.lobby ?? gamePagePath(game)

/** Where an accepted invitation or a taken seat leads: to the match, or to the table if it still waits for players. */
export function tablePath({ match, room }: { match?: Place | null; room?: Place | null }): string | null {
  if (match) return matchPath(match.game, match.id)
  return room ? roomPath(room.game, room.id) : null
}
interface Place {
  id: number
  game: string
}

/** Where a cup game starts. */
export function cupPlayPath({ id, game }: { id: string; game: string }): string {
  const quick = gameOf(game)?.quick
  return quick ? `${quick}${quick.includes('?') ? '&' : '?'}cup=${encodeURIComponent(id)}` : gamePagePath(game)
}

/** Where the search for an opponent starts at once. */
export function seekPath(game: string, cup?: string | number | null): string {
  const quick = gameOf(game)?.quick
  return quick ? addQuery(quick, cup ? `again=1&cup=${encodeURIComponent(cup)}` : 'again=1') : gamePagePath(game)
}

/** Starts a game against any available opponent with one tap. */
export function quickStart(game: string, navigate: (path: string) => unknown): void {
  trackEvent('game_start', { game: codeWord(gameIdOf(game)), mode: 'quick' })
  navigate(gameOf(game)?.quick ?? gamePagePath(game))
}

/** Starts a game from the hub, where some games open their own page first. */
export const startFromHub: typeof quickStart = (game, navigate) => quickStart(game, (path) => navigate(gameOf(game)?.fromHub ?? path))

/** Where the user invites a friend to their own table; null for games without such a place. */
export const friendPath = (game: string): string | null => gameOf(game)?.friend ?? null

/** Whether a path belongs to a game's own screens. The hub doesn't count. */
export const isAtGame = (path: string): boolean => GAME_HOMES.some((home) => isPathWithin(path, home))
