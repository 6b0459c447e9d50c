import { describeGame } from '../platform/game'

/** Not in the catalogue, so only links lead here. Its tables are only for friends, and are shown in its lobby. */
export const nard = describeGame({
  id: 'nard',
  calls: 'nard',
  name: 'game.nard',
  short: 'game.nard.short',
  what: 'game.nard.what',
  seats: 2,
  listing: null,
  screens: { '/nard': '/nard/lobby', '/nard/lobby': '/game' },
  home: '/nard',
  lobby: '/nard/lobby',
  quick: '/nard/lobby',
  table: null,
  friend: null,
  watched: true,
  linkName: null,
  league: null,
  guestCups: false,
  stall: null,
})
