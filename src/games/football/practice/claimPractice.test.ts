import { expect, test, vi } from 'vitest'
import { useWalletStore } from '#/rewards/walletStore'
import { holdingsOf } from '../../../../dev/server/routes/session'
import { standInForTests } from '../../../../dev/server/standInForTests'
import { claimPractice } from './claimPractice'

const server = standInForTests()

test('if the response is lost, the reward still arrives, and only once', async () => {
  const sara = server.standIn.world.addUser({ name: 'Sara' })
  await server.signIn(sara)
  const { coins } = holdingsOf(sara)
  server.standIn.trouble({ on: 'POST /games/football/practice', drop: 'after' })
  await claimPractice()
  await vi.waitFor(() => expect(useWalletStore.getState().coins).toBe(coins + 50))
  await claimPractice()
  expect(holdingsOf(sara).coins).toBe(coins + 50)
})
