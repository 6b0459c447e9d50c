import { test } from 'vitest'
import { GAMES } from '#/games/platform/games'
import { MINUTE } from '#/lib/time'
import { playAgain } from './playAgain'

// Football takes as long as all others together, and has a file of its own.
test.each(GAMES.map(({ id }) => id).filter((id) => id !== 'football'))(
  'two people find each other in %s, play on after a cut, and play again',
  playAgain,
  10 * MINUTE,
)
