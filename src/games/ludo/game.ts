import { describeGame } from '../platform/game'

/** For four players, without teams. */
export const monch = describeGame({
  id: 'monch',
  calls: 'ludo',
  name: 'game.monch',
  short: 'game.monch.short',
  what: 'game.monch.what',
  seats: 4,
  listing: {
    art: 'monch',
    screenshots: ['monch-1'],
    tint: 'var(--kv-warning)',
    minutes: [10, 20],
    players: 33_500,
    shelf: 'board',
    isNew: false,
  },
  screens: { '/ludo': '/game', '/ludo/lobby': '/game' },
  home: '/ludo',
  lobby: '/ludo',
  quick: '/ludo/lobby',
  table: '/ludo/lobby',
  friend: '/ludo/lobby?friend=1',
  watched: true,
  linkName: 'ludo',
  league: 'monch',
  guestCups: false,
  stall: 'ludo',
})

/** For two players, and half as long. */
export const monch2 = describeGame({
  ...monch,
  id: 'monch2',
  name: 'game.monch2',
  short: 'game.monch2.short',
  what: 'game.monch2.what',
  seats: 2,
  listing: { ...monch.listing, art: 'vs', minutes: [5, 10], players: 12_400, shelf: 'quick' },
  quick: '/ludo/lobby?seats=2',
  table: '/ludo/lobby?seats=2',
  friend: '/ludo/lobby?seats=2&friend=1',
  linkName: 'monch2',
  guestCups: true,
})
