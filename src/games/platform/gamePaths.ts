import { trackEvent } from '#/lib/analytics'

/** Games that have a screen of their own; nard is reached only by these addresses. Everything else is played on the ludo board. */
const SCREENS = ['football', 'chess', 'yahtzee', 'nard']
/** The first part of a game's addresses, in the app and on the server. */
export const gameScreen = (game: string): string => (SCREENS.includes(game) ? game : 'ludo')

export function matchPath(game: string, matchId: number | string, watch = false): string {
  const match = `match=${encodeURIComponent(matchId)}`
  return game === 'quiz' ? `/game?${match}` : `/${gameScreen(game)}?${match}${watch ? '&watch=1' : ''}`
}

/** Where people wait at a table. A quiz begins on the hub, and nard finds opponents without tables. */
export function roomPath(game: string, roomId: number | string): string {
  const room = `room=${encodeURIComponent(roomId)}`
  if (game === 'quiz') return '/game'
  if (game === 'nard') return '/nard/lobby'
  if (game === 'yahtzee') return `/yahtzee?${room}`
  return `/${gameScreen(game)}/lobby?${room}${game === 'monch2' ? '&seats=2' : ''}`
}

/** Where somebody finds opponents for a game. */
export function lobbyPath(game: string): string {
  if (game === 'quiz') return '/game'
  if (game === 'yahtzee') return '/yahtzee'
  return game === 'chess' || game === 'football' ? `/${game}/lobby` : '/ludo'
}

/** Where an accepted invitation or a taken seat leads: to the match, or to the table while it waits for players. */
export function tablePath({ match, room }: { match?: Place | null; room?: Place | null }): string | null {
  if (match) return matchPath(match.game, match.id)
  return room ? roomPath(room.game, room.id) : null
}
interface Place {
  id: number
  game: string
}

const QUICK_PATHS: Record<string, string> = {
  quiz: '/game?quick=1',
  football: '/football/lobby',
  chess: '/chess/lobby',
  yahtzee: '/yahtzee?play=1',
  monch2: '/ludo/lobby?seats=2',
  nard: '/nard/lobby',
}

/** One tap to a game against whoever is there. */
export function quickStart(game: string, navigate: (path: string) => unknown): void {
  trackEvent('game_start', { game, mode: 'quick' })
  navigate(QUICK_PATHS[game] ?? '/ludo/lobby')
}

/** From the hub, where yahtzee begins with its own page. */
export const startFromHub: typeof quickStart = (game, navigate) =>
  quickStart(game, (path) => navigate(game === 'yahtzee' ? '/yahtzee' : path))

/** Where a friend is called to a table of one's own; null for games that have no such place. */
export const friendPath = (game: string): string | null =>
  game === 'yahtzee' || game === 'chess' || game === 'football' ? `${lobbyPath(game)}?friend=1` : null

/** Where an invitation to football doesn't interrupt. */
export const isGameOrFootballRoute = (path: string): boolean => path === '/game' || /^\/football(\/|$)/.test(path)
