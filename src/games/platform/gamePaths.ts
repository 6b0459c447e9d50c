import { trackEvent } from '#/lib/analytics'

/** Games that have a screen of their own; nard is reached only by these addresses. Everything else is played on the ludo board. */
const SCREENS = ['football', 'chess', 'yahtzee', 'nard']
const screenOf = (game: string) => (SCREENS.includes(game) ? game : 'ludo')

export function matchPath(game: string, matchId: number | string, watch = false): string {
  const match = `match=${encodeURIComponent(matchId)}`
  return game === 'quiz' ? `/game?${match}` : `/${screenOf(game)}?${match}${watch ? '&watch=1' : ''}`
}

/** Where people wait at a table. A quiz begins on the hub, and nard finds opponents without tables. */
export function roomPath(game: string, roomId: number | string): string {
  const room = `room=${encodeURIComponent(roomId)}`
  if (game === 'quiz') return '/game'
  if (game === 'nard') return '/nard/lobby'
  if (game === 'yahtzee') return `/yahtzee?${room}`
  return `/${screenOf(game)}/lobby?${room}${game === 'monch2' ? '&seats=2' : ''}`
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

/** Where an invitation to football doesn't interrupt. */
export const isGameOrFootballRoute = (path: string): boolean => path === '/game' || /^\/football(\/|$)/.test(path)
