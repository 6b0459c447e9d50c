import { expect, test, vi } from 'vitest'
import { useWalletStore } from '#/rewards/walletStore'
import { standInForTests } from '../../../../dev/server/standInForTests'
import { takeOwned } from '../hub/takeOwned'
import { useReactionsStore } from './gameReactions'

const server = standInForTests()
const { getState: faces } = useReactionsStore
const coins = () => useWalletStore.getState().coins

test('everybody owns three faces, and without the coins there are no others', async () => {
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
  ['bought, though the answer was lost', { drop: 'after' as const }, ['dog']],
  ['refused', { status: 409, body: { error: 'closed' } }, []],
])('a face that is %s', async (_, trouble, owned) => {
  await server.signIn()
  useReactionsStore.setState({ owned: [] })
  // Another balance than the server's, which shows when it has answered.
  useWalletStore.setState({ coins: 100 })
  if (Object.keys(trouble).length) server.standIn.trouble({ on: 'POST /games/cosmetics', ...trouble })
  expect(faces().buy('dog')).toBe(true)
  expect([coins(), faces().owned]).toEqual([40, ['dog']])
  await vi.waitFor(() => expect([coins(), faces().owned]).toEqual([1240 - owned.length * 60, owned]))
})

test('what the server lists replaces the own list, without what is no face', () => {
  useReactionsStore.setState({ owned: ['dog'] })
  takeOwned({ owned: { reaction: ['cool', 'obsidian', 'cat'] } })
  expect(faces().owned).toEqual(['cool', 'cat'])
  takeOwned({ owned: {} })
  expect(faces().owned).toEqual(['cool', 'cat'])
})
