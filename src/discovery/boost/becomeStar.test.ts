import { afterAll, beforeEach, expect, test } from 'vitest'
import { serverNow } from '#/core/clock/serverClock'
import { MINUTE } from '#/lib/time'
import { useWalletStore } from '#/rewards/walletStore'
import { clearAlert, currentAlert } from '#/ui/kit/notices/alertStore'
import { startStandIn } from '../../../dev/server/standIn'
import { useMirrorStore } from '../mirrorStore'
import { becomeStar, openBoost } from './becomeStar'
import { useBoostLiveStore } from './boostLiveStore'
import { isRunning } from './boostTime'

const { standIn, signIn, stop } = await startStandIn()
afterAll(stop)

const runs = () => isRunning(useWalletStore.getState().boostUntil)
const opened = () => useBoostLiveStore.getState().open

// The stores are shared by the tests in this file, so each test starts with a new user, no boost,
// no gift, a closed sheet and no notice.
beforeEach(async () => {
  await signIn({ email: `${Math.random()}@example.com` })
  useWalletStore.setState({ boostUntil: null, boostFrom: null })
  useMirrorStore.setState({ day: null, gift: null })
  useBoostLiveStore.getState().hide()
  clearAlert()
})

test('the free boost from the user’s own card opens as soon as the server confirms it', async () => {
  await useMirrorStore.getState().dealt()
  standIn.trouble({ on: 'GET /me/boost', drop: 'after' })
  await becomeStar()
  expect([runs(), opened(), currentAlert()?.id]).toEqual([false, false, 'star'])
  // The failed request must leave the gift in place, because the next tap needs it to ask the
  // server again.
  expect(useMirrorStore.getState().gift).not.toBeNull()
  await becomeStar()
  expect([runs(), opened(), useMirrorStore.getState().gift]).toEqual([true, true, null])
})

test('a free boost whose request was lost comes at the next try', async () => {
  const { dealt } = useMirrorStore.getState()
  standIn.trouble({ on: 'POST /me/boost/mirror', drop: 'before', times: 9 })
  await dealt()
  expect(useMirrorStore.getState().gift).toBeNull()
  standIn.endTroubles()
  await dealt()
  expect(useMirrorStore.getState().gift).not.toBeNull()
})

test('a running boost opens at once', async () => {
  useWalletStore.setState({ boostUntil: serverNow() + MINUTE })
  // A request would fail here, so the sheet can open only if the stored end time is enough.
  standIn.trouble({ on: 'GET /me/boost', drop: 'before' })
  await becomeStar()
  expect(opened()).toBe(true)
})

// openBoost returns nothing to wait for. Its notice is still there in time, because without a gift
// becomeStar reaches it before its first await.
test.each(Object.entries({ becomeStar, openBoost }))('without a boost, %s explains what it does, and nothing starts', async (_, tap) => {
  await tap()
  expect([runs(), opened(), currentAlert()?.id]).toEqual([false, false, 'star'])
})
