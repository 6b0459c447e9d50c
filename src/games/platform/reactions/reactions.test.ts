import { expect, test, vi } from 'vitest'
import { useWalletStore } from '#/rewards/walletStore'
import { standInForTests } from '../../../../dev/server/standInForTests'
import { applyOwnedItems } from '../hub/applyOwnedItems'
import { useReactionsStore } from './gameReactions'

const server = standInForTests()
const { getState: faces } = useReactionsStore
const coins = () => useWalletStore.getState().coins

test('everyone has three reactions, and the others can’t be bought without enough coins', async () => {
  await server.signIn()
  useReactionsStore.setState({ owned: [] })
  useWalletStore.setState({ coins: 59 })
  expect(faces().buy('angry')).toBe(true)
  expect(faces().buy('cool')).toBe(false)
  expect(faces().buy('nothing' as 'cool')).toBe(false)
  expect([coins(), faces().owned]).toEqual([59, []])
})

test.each([
  ['bought', {}, ['dog']],
  ['bought, although the response was lost', { drop: 'after' as const }, ['dog']],
  ['refused', { status: 409, body: { error: 'closed' } }, []],
])('coins and owned reactions are correct after one was %s', async (_, error, owned) => {
  await server.signIn()
  useReactionsStore.setState({ owned: [] })
  // Differs from the server's balance, so that the response is noticeable.
  useWalletStore.setState({ coins: 100 })
  if (Object.keys(error).length) server.standIn.trouble({ on: 'POST /games/cosmetics', ...error })
  expect(faces().buy('dog')).toBe(true)
  expect([coins(), faces().owned]).toEqual([40, ['dog']])
  await vi.waitFor(() => expect([coins(), faces().owned]).toEqual([1240 - owned.length * 60, owned]))
})

test('the server’s list replaces the local one, without ids that aren’t reactions', () => {
  useReactionsStore.setState({ owned: ['dog'] })
  applyOwnedItems({ owned: { reaction: ['cool', 'obsidian', 'cat'] } })
  expect(faces().owned).toEqual(['cool', 'cat'])
  for (const reply of [{}, { owned: { reaction: null } }]) applyOwnedItems(reply)
  expect(faces().owned).toEqual(['cool', 'cat'])
  applyOwnedItems({ owned: {} })
  expect(faces().owned).toEqual([])
})
