import { describeGame } from '../platform/game'

/** Played on the hub itself. */
export const quiz = describeGame({
  id: 'quiz',
  calls: 'quiz',
  name: 'game.quiz',
  short: 'game.quiz.short',
  what: 'game.quiz.what',
  seats: 2,
  listing: { art: 'quiz', screenshots: ['quiz-1'], tint: '#7C3AED', minutes: [1, 2], players: 28_100, shelf: 'quick', isNew: false },
  screens: {},
  home: '/game',
  lobby: '/game',
  quick: '/game?quick=1',
  table: null,
  friend: null,
  watched: false,
  linkName: 'quiz',
  league: 'quiz',
  guestCups: true,
  stall: null,
})
