import { expect, test } from 'vitest'
import { giveLocalStorage } from '../../../dev/localStorage'

test('a game that an earlier version stored without an opponent stays in the history', async () => {
  const game = { id: '1-0', game: 'monch', at: 1, outcome: 'win', place: 1, seats: 4, coins: 100, xp: 80 }
  giveLocalStorage().set('kv.history', JSON.stringify({ state: { entries: [game] }, version: 1 }))
  const { useHistoryStore } = await import('./historyStore')
  expect(useHistoryStore.getState().entries).toEqual([{ ...game, opponent: '', photo: '', fallback: '' }])
})
