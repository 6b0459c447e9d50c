import { expect, test } from 'vitest'
import { standInForTests } from '../../../dev/server/standInForTests'
import { hydrateInvite, useInviteStore } from './inviteStore'
import { redeemCode } from './referralStore'

const server = standInForTests()

test('once a code was accepted, an earlier request that gets its response late doesn’t offer to enter one', async () => {
  const reza = server.standIn.world.addUser()
  await server.signIn()
  const letGo = server.standIn.hold('GET /me/referral')
  const late = hydrateInvite()
  await letGo.reached
  const { outcome } = await redeemCode(reza.username.toUpperCase(), 'manual')
  await hydrateInvite()
  letGo()
  await late
  const { canRedeem, mine } = useInviteStore.getState()
  expect([outcome, canRedeem, mine?.state]).toEqual(['ok', false, 'pending'])
})
