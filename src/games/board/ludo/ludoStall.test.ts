/*
 * Checks that a bought die is put on at once and that the server's later answer either confirms it
 * or takes it off again, with the coins corrected too.
 */
import { expect, test, vi } from 'vitest'
import { useWalletStore } from '#/rewards/walletStore'
import { standInForTests } from '../../../../dev/server/standInForTests'
import { useLudoLoadout, wearLudoItem } from './ludoLoadout'
import { ludoShelves, takeLudoItem } from './ludoStall'

const server = standInForTests()

// The local 500 coins cover the price of 450. The server counts from its own 1240, so success ends
// at 790.
test.each([
  ['stays on', {}, { dice: 'obsidian', coins: 1240 - 450, owned: true }],
  ['is taken off when the server refuses', { status: 409, body: { error: 'closed' } }, { dice: 'ivory', coins: 1240, owned: false }],
])('a die that is bought %s', async (_, trouble, after) => {
  await server.signIn()
  wearLudoItem('dice', 'ivory')
  // Another balance than the server's, which shows when it has answered.
  useWalletStore.setState({ coins: 500, dice: ['ivory'] })
  if (Object.keys(trouble).length) server.standIn.trouble({ on: 'POST /games/cosmetics', ...trouble })
  // Computed anew at each call, because a shelf is a snapshot of both stores. Dice are the first
  // shelf.
  const obsidian = () => ludoShelves(useWalletStore.getState(), useLudoLoadout.getState())[0]!.items.find(({ id }) => id === 'obsidian')!
  expect(takeLudoItem('dice', obsidian())).toBe(true)
  expect(obsidian().worn).toBe(true)
  const now = () => ({ dice: useLudoLoadout.getState().dice, coins: useWalletStore.getState().coins, owned: obsidian().owned })
  await vi.waitFor(() => expect(now()).toEqual(after), 15_000)
})
