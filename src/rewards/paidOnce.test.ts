import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { fieldsOf } from '#/lib/readFields'
import { plannedGames } from '../../dev/server/routes/nextGames'
import { holdingsOf } from '../../dev/server/routes/session'
import { standInForTests } from '../../dev/server/standInForTests'
import type { User } from '../../dev/server/world'

const server = standInForTests()
let user: User

/** Starts the app anew. Stored data persists. */
async function start() {
  server.stopApps()
  // The imports below now load fresh modules. The callbacks of waiting purchases are gone, for
  // example, while the stored queue remains.
  vi.resetModules()
  await server.signIn(user)
  const { useWalletStore, syncWallet } = await import('./walletStore')
  await syncWallet()
  return {
    wallet: useWalletStore,
    syncWallet,
    ...(await import('./buy')),
    ...(await import('./purchases')),
    ...(await import('#/rewards/style/styleStore')),
    ...(await import('#/profile/settings/security/securityApi')),
    ...(await import('#/core/signIn/signInApi')),
    ...(await import('#/core/session/tokens')),
  }
}
type App = Awaited<ReturnType<typeof start>>

/** Sends coins for a future game, which the server accepts as often as it is asked. */
const pledge = ({ buy }: App, coins: number) =>
  buy({
    price: coins,
    currency: 'coin',
    changes: [],
    path: `/games/next/${plannedGames(server.standIn.world)[1]!.id}/pledge`,
    json: { coins },
    isValidResponse: (response) => !!fieldsOf(response).data,
  })

const sara = { channel: 'email', value: 'sara@example.com' } as const
/**
 * Looks up the account behind the app's current token on the server, so the check covers the
 * session that was kept and not just the returned result.
 */
const inAs = async ({ getAccessToken }: App) => server.standIn.world.userOf((await getAccessToken()) ?? undefined)?.email

/**
 * One action whose response gets lost. The test runs the preparation, sets the trouble on the
 * route in call, then taps twice.
 */
interface Operation {
  call: string
  /** Preparation for the first tap. */
  before?: (app: App) => unknown
  tap: (app: App) => unknown
  /** Checks the result after the second tap. */
  gives: (app: App, result: unknown) => unknown
}
const deeds: Record<string, Operation> = {
  'recovery codes': {
    call: 'POST /me/totp/confirm',
    before: ({ setupTotp }) => setupTotp(),
    tap: ({ confirmTotp }) => confirmTotp('12345'),
    gives: (_, result) => expect(result).toMatchObject({ ok: true, codes: { length: 10 } }),
  },
  'a code': {
    call: 'POST /auth/otp/verify',
    before: ({ requestOtp }) => requestOtp(sara),
    tap: ({ verifyOtp }) => verifyOtp(sara, '12345'),
    gives: async (app, result) => {
      expect(result).toMatchObject({ ok: true })
      expect(await inAs(app)).toBe(sara.value)
    },
  },
  'a link': {
    call: 'POST /auth/link/verify',
    before: ({ requestOtp }) => requestOtp({ channel: 'email', value: 'link@example.com' }),
    tap: ({ verifyMagicLink }) => verifyMagicLink('link@example.com'),
    // The app was started with another account, so this address proves that the session has
    // changed hands.
    gives: async (app) => expect(await inAs(app)).toBe('link@example.com'),
  },
  'a guest': {
    call: 'POST /auth/guest',
    tap: ({ signInGuest }) => signInGuest(),
    // The repeat must still report a fresh account, because the first answer never reached the
    // app.
    gives: (_, result) => expect(result).toMatchObject({ ok: true, fresh: true }),
  },
  'a password’s second step': {
    call: 'POST /auth/password/verify',
    before: async ({ passwordLogin }) => {
      server.standIn.world.addUser({ username: 'mina', email: 'mina@example.com', password: 'long enough' })
      const first = await passwordLogin('mina', 'long enough')
      challenge = first.ok === 'second' ? first.challenge : ''
    },
    tap: ({ verifySecondFactor }) => verifySecondFactor(challenge, '12345'),
    gives: async (app) => expect(await inAs(app)).toBe('mina@example.com'),
  },
}
/**
 * Carries the challenge from the preparation to both taps. It may be declared below deeds, because
 * the functions there run only inside the tests.
 */
let challenge = ''

test.each(Object.entries(deeds))('%s: after lost responses, a second tap returns the result of the first one', async (_, operation) => {
  user = server.standIn.world.addUser()
  const app = await start()
  await operation.before?.(app)
  // Three responses are lost after the server has done the work. The fourth gets through, so the
  // second tap can succeed.
  server.standIn.trouble({ on: operation.call, drop: 'after', times: 3 })
  await operation.tap(app)
  // The result of the first tap is ignored. Only what the second one returns is checked.
  await operation.gives(app, await operation.tap(app))
})

test.each([
  [
    'after another purchase',
    async (app: App) => {
      // This different purchase comes between the two equal ones, and must not make the app forget
      // the first.
      await pledge(app, 20)
      return app
    },
  ],
  ['after a restart', start],
  [
    'an hour later in the same sheet',
    async (app: App) => {
      // Only the date jumps. The app and its memory stay the same, and timers run on as usual.
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 })
      onTestFinished(() => void vi.useRealTimers())
      return app
    },
  ],
])('a purchase without a response is paid once if the user taps again %s', async (_, pass) => {
  user = server.standIn.world.addUser({ me: { coins: 100 } })
  const app = await start()
  server.standIn.trouble({ on: 'POST /games/next/:id/pledge', drop: 'after', times: 3 })
  expect(await pledge(app, 50)).toMatchObject({ why: 'unsure' })
  // The steps return the app to go on with, which is a new instance after a restart.
  const later = await pass(app)
  // Read after the step, which may spend coins itself. If the server has charged 50 and then 20 of
  // the 100, this is 30, and the second tap must leave it at 30.
  const { coins } = holdingsOf(user)
  // The balance may already lack the price.
  expect(await pledge(later, 50)).toMatchObject({ ok: true })
  expect(holdingsOf(user).coins).toBe(coins)
  await vi.waitFor(() => expect(later.wallet.getState().coins).toBe(coins))
})

test('a purchase begun offline is settled after the next start', async () => {
  user = server.standIn.world.addUser({ me: { coins: 1000, diamonds: 100 } })
  const before = await start()
  server.standIn.trouble({ on: 'POST /around/extra', drop: 'after', times: 9 })
  before.wallet.getState().buyPack()
  await before.sendPurchases()
  // The pack costs 90 diamonds, so 100 become 10 at once, before any response.
  expect(before.wallet.getState()).toMatchObject({ diamonds: 10, extra: 10 })
  // Until there is a response, nothing that is read returns the gems.
  await before.syncWallet()
  // The balance may be lower than 10, because the server has already charged the 90 and the
  // waiting price is deducted once more. It must not return to 100.
  expect(before.wallet.getState().diamonds).toBeLessThanOrEqual(10)

  const after = await start()
  server.standIn.endTroubles()
  await after.sendPurchases()
  // The server charged this purchase before the restart, so neither of the two sends may charge it
  // again.
  await after.sendPurchases()
  await vi.waitFor(() => expect(after.wallet.getState().diamonds).toBe(10))
  expect(holdingsOf(user).diamonds).toBe(10)
})

test('if a purchase is refused after a restart, the user learns it, and the account is read again', async () => {
  user = server.standIn.world.addUser({ me: { coins: 1000, diamonds: 100 } })
  const before = await start()
  // A 500 settles nothing, so the purchase keeps waiting. The 409 below is a refusal and ends it.
  server.standIn.trouble({ on: 'POST /style/:id/rent', status: 500, times: 99 })
  before.useStyleStore.getState().rent('aura.glow', '')
  await before.sendPurchases()

  const after = await start()
  const refresh = vi.fn(async () => {})
  // Imported after start(), because a module from before the reset would be a different instance
  // from the one that the app now uses.
  const { provideSessionSync } = await import('#/core/session/resync')
  provideSessionSync({ resync: refresh, refresh })
  server.standIn.endTroubles()
  server.standIn.trouble({ on: 'POST /style/:id/rent', status: 409 })
  await after.sendPurchases()
  // The undo callback was lost in the restart, so only this reload and the notice are left to
  // correct what the user sees.
  await vi.waitFor(() => expect(refresh).toHaveBeenCalledOnce())
  expect((await import('#/ui/kit/notices/alertStore')).currentAlert()?.id).toBe('purchase')
})

test('a purchase that the server can’t process doesn’t delay others', async () => {
  user = server.standIn.world.addUser({ me: { coins: 1000, diamonds: 100 } })
  const { wallet, useStyleStore, sendPurchases } = await start()
  server.standIn.trouble({ on: 'POST /style/:id/rent', status: 500, times: 99 })
  useStyleStore.getState().rent('aura.glow', '')
  wallet.getState().buyPack()
  await sendPurchases()
  await sendPurchases()
  // The 90 diamonds for the pack are gone, although the rent that was queued before it keeps
  // failing.
  await vi.waitFor(() => expect(holdingsOf(user)).toMatchObject({ coins: 1000, diamonds: 10 }))
})

describe('a purchase that never gets a response', () => {
  const MINUTE = 60_000
  const advanceClock = (ms: number) => vi.setSystemTime(Date.now() + ms)
  // Only the date is faked, so the tests can jump by hours while real timers go on.
  beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }))
  afterEach(() => void vi.useRealTimers())

  // Leaves a pack waiting that the server hasn't charged, and proves that balances are still read.
  async function buyPack() {
    user = server.standIn.world.addUser({ me: { coins: 1000, diamonds: 100 } })
    const app = await start()
    server.standIn.trouble({ on: 'POST /around/extra', status: 500, times: 99 })
    app.wallet.getState().buyPack()
    await app.sendPurchases()
    // A change on the server alone shows that the sync brings new values. The coins rise to 1050,
    // while the diamonds stay at 10: the server's 100 less the waiting 90.
    holdingsOf(user).coins += 50
    await app.syncWallet()
    expect(app.wallet.getState()).toMatchObject({ coins: 1050, diamonds: 10 })
    return app
  }
  /** A response that was on its way when the time changed sets the server clock wrong for some minutes. */
  const settlesTo = (app: App, balances: { coins: number; diamonds: number }) =>
    vi.waitFor(async () => {
      // Each attempt adds a minute before sending again, so a retry that isn't due yet becomes
      // due. How far the clock ends up depends on the number of attempts.
      advanceClock(MINUTE)
      await app.sendPurchases()
      expect(app.wallet.getState()).toMatchObject(balances)
    })

  test('keeps its price deducted from any balance of the server, and is paid once', async () => {
    const app = await buyPack()
    advanceClock(3 * MINUTE)
    await settlesTo(app, { coins: 1050, diamonds: 10 })

    server.standIn.endTroubles()
    await settlesTo(app, { coins: 1050, diamonds: 10 })
    // The wallet shows 10 both before the payment, as 100 less 90, and after it, as the server's
    // own balance. Only the holdings tell that the server has charged.
    expect(holdingsOf(user).diamonds).toBe(10)
  })

  test('keeps its price deducted while there is no connection at all', async () => {
    const app = await buyPack()
    server.standIn.trouble({ on: 'GET /me/wallet', drop: 'before', times: 99 })
    advanceClock(60 * MINUTE)
    await app.sendPurchases()
    await app.sendPurchases()
    server.standIn.endTroubles()
    // One more failure keeps the purchase waiting while the wallet is read. If it were paid here,
    // a balance of 10 wouldn't show that the price is still deducted.
    server.standIn.trouble({ on: 'POST /around/extra', status: 500, times: 1 })
    await app.syncWallet()
    expect(app.wallet.getState()).toMatchObject({ coins: 1050, diamonds: 10 })
  })

  test('is dropped before the server may forget its idempotency key', async () => {
    const app = await buyPack()
    // This is 25 hours, one more than the day for which a purchase is retried.
    advanceClock(25 * 60 * MINUTE)
    // From here on the server would accept the purchase, so 100 diamonds on both sides mean that
    // it was dropped and not sent.
    server.standIn.endTroubles()
    await settlesTo(app, { coins: 1050, diamonds: 100 })
    expect(holdingsOf(user).diamonds).toBe(100)
  })

  test('ends after a day for a caller who has claimed a reward', async () => {
    user = server.standIn.world.addUser()
    const app = await start()
    server.standIn.trouble({ on: 'POST /me/missions/:id/claim', status: 500, times: 99 })
    const end = vi.fn()
    // A reward has no price, so its expiry calls undo, which rejects this promise. A purchase with
    // a price only shows a notice.
    app.claimReward('/me/missions/radar.open/claim').catch(end)
    await app.sendPurchases()
    advanceClock(25 * 60 * MINUTE)
    await vi.waitFor(async () => {
      advanceClock(MINUTE)
      await app.sendPurchases()
      expect(end).toHaveBeenCalled()
    })
  })
})

test('a purchase of another account is neither sent nor shown', async () => {
  user = server.standIn.world.addUser({ me: { diamonds: 100 } })
  const { wallet, sendPurchases, syncWallet } = await start()
  // The requests are lost before the server acts, so the first account keeps its 100 diamonds.
  server.standIn.trouble({ on: 'POST /around/extra', drop: 'before', times: 9 })
  wallet.getState().buyPack()
  await sendPurchases()
  // With 95 diamonds this account could afford the pack, so a purchase sent in its name would show
  // up as 5.
  const next = server.standIn.world.addUser({ me: { diamonds: 95 } })
  await server.signIn(next)
  // Nothing has been read for the new account yet, and the values of the previous one must already
  // be gone.
  expect(wallet.getState()).toMatchObject({ diamonds: 0, extra: 0 })
  await sendPurchases()
  await syncWallet()
  expect(wallet.getState().diamonds).toBe(95)
  expect([holdingsOf(user).diamonds, holdingsOf(next).diamonds]).toEqual([100, 95])
})

test('the reward for a friend’s code is paid once, when the new user has met the conditions', async () => {
  const friend = server.standIn.world.addUser({ username: 'reza' })
  const { wallet } = await start()
  const { redeemCode } = await import('./invites/referralStore')
  const { hydrateInvite, useInviteStore } = await import('./invites/inviteStore')
  const before = wallet.getState().diamonds
  // The friend's username serves as the code, and capitals must work too.
  await redeemCode(friend.username.toUpperCase(), 'manual')
  await hydrateInvite()
  expect(useInviteStore.getState().mine?.state).toBe('pending')
  user.name = 'Sara'
  Object.assign(user.me, { birth_date: '1999-01-01', photos: [{}], xp: 5000 })
  await hydrateInvite()
  // The second read finds the conditions still met and must not pay again: the gain is 300, not
  // 600.
  await hydrateInvite()
  expect(useInviteStore.getState().mine?.state).toBe('qualified')
  expect(wallet.getState().diamonds).toBe(before + 300)
})
