/*
 * Checks that resuming cuts a stored game at its first illegal move and keeps the other fields.
 */
import { expect, test } from 'vitest'
import { useChessStore } from '../table/chessSettingsStore'
import { newBotGame } from './botGame'
import { openBotGame } from './openBotGame'

test('a stored game resumes after its last legal move', () => {
  const kept = { ...newBotGame(3, 'w'), hints: 2 }
  // The rook can't pass its own pawn, so a1a8 and g1f3 go.
  useChessStore.getState().saveLocal({ ...kept, moves: ['e2e4', 'e7e5', 'a1a8', 'g1f3'] })
  expect(openBotGame(new URLSearchParams('resume=1'))).toEqual({ ...kept, moves: ['e2e4', 'e7e5'] })
})
