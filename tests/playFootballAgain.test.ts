import { test } from 'vitest'
import { MINUTE } from '#/lib/time'
import { playAgain } from './playAgain'

test('two people find each other in football, play on after a cut, and play again', () => playAgain('football'), 10 * MINUTE)
