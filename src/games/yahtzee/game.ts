import { describeGame } from '../platform/game'

export const yahtzee = describeGame({
  id: 'yahtzee',
  calls: 'yahtzee',
  name: 'game.yahtzee',
  short: 'game.yahtzee.short',
  what: 'game.yahtzee.what',
  seats: 2,
  listing: { art: 'yahtzee', screenshots: [], tint: '#06708f', minutes: [4, 6], players: null, shelf: 'quick', isNew: true },
  screens: { '/yahtzee': '/games' },
  home: '/yahtzee',
  lobby: '/yahtzee',
  quick: '/yahtzee?play=1',
  fromHub: '/yahtzee',
  table: '/yahtzee',
  friend: '/yahtzee?friend=1',
  watched: true,
  linkName: 'yahtzee',
  league: null,
  guestCups: false,
  stall: null,
})
