import { expect, onTestFinished, test } from 'vitest'
import { setClientHeaders } from '#/core/net/request/requestHeaders'
import { DAY } from '#/lib/time'
import { standInForTests } from '../../../dev/server/standInForTests'
import type { User } from '../../../dev/server/world'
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

test('a code counts in an account’s first days, once for each phone, and not from somebody whom the user has invited', async () => {
  setClientHeaders({ deviceId: 'phone' })
  onTestFinished(() => setClientHeaders({}))
  const { world } = server.standIn
  const [old, reza, mina] = [world.addUser({ signedUpAt: Date.now() - 8 * DAY }), world.addUser(), world.addUser()]
  const enterCode = async (user: User, inviter: User) => {
    await server.signIn(user)
    return (await redeemCode(inviter.username.toUpperCase(), 'manual')).outcome
  }
  expect(await enterCode(old, reza)).toBe('window')
  expect(await enterCode(reza, mina)).toBe('ok')
  expect(await enterCode(mina, reza)).toBe('refused')
  expect(await enterCode(mina, old)).toBe('device')
  await hydrateInvite()
  expect(useInviteStore.getState().canRedeem).toBe(false)
})
