import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { buyHandle, changeUsername, checkUsername, listHandles, quoteHandle } from '#/account/usernameApi'
import { buildSettings } from '#/core/build/buildSettings'
import { SIGNED_OUT, useSessionStore } from '#/core/session/sessionStore'
import { getAccessToken, hasSession, storeTokens } from '#/core/session/tokens'
import { requestChannelCode, verifyChannelCode } from '#/profile/settings/account/channelApi'
import {
  confirmTotp,
  disableTotp,
  redeemRecoveryCode,
  removePassword,
  setPassword,
  setupTotp,
} from '#/profile/settings/security/securityApi'
import { startStandIn } from '../../../dev/server/standIn'
import { passwordLogin, recognizeDevice, requestOtp, signInGuest, verifyMagicLink, verifyOtp, verifySecondFactor } from './signInApi'

let server: Awaited<ReturnType<typeof startStandIn>>
beforeEach(async () => {
  await storeTokens()
  // A sign-in reads the user id and guest time from this store, so an account left by the previous
  // test would turn the next sign-in into a switch of accounts.
  useSessionStore.setState(SIGNED_OUT)
  server.standIn.endTroubles()
})
beforeAll(async () => {
  server = await startStandIn()
  buildSettings.apiRoot = `${server.origin}/v1`
})
afterAll(() => server.stop())

const sara = { channel: 'email', value: 'sara@example.com' } as const
/**
 * Looks up the token that the app has really stored, so a test can tell a completed sign-in from a
 * mere successful outcome.
 */
const getTokenOwner = async () => server.standIn.world.userOf((await getAccessToken()) ?? undefined)

test('a code is sent, refused if wrong, accepted if right, and then used up', async () => {
  expect(await requestOtp(sara)).toEqual({ ok: true })
  expect(await requestOtp(sara)).toEqual({ ok: true }) // too soon for another code, but one was sent
  expect(await verifyOtp(sara, '99999')).toEqual({ ok: false, why: 'code' })
  expect(hasSession()).toBe(false)
  expect(await verifyOtp(sara, '12345')).toMatchObject({ ok: true, isNew: true, username: expect.any(String) })
  expect((await getTokenOwner())?.email).toBe(sara.value)
  // A used code gives `expired` rather than `code`, because `codeErrorOf` finds that word in the
  // body of the error.
  expect(await verifyOtp(sara, '12345')).toEqual({ ok: false, why: 'expired' })
})

test('a rate limit counts as a sent code only for the addresses that got one, until a code is used', async () => {
  const typo = { channel: 'email', value: 'saraa@example.com' } as const
  await requestOtp(typo)
  await requestOtp({ channel: 'email', value: 'sarah@example.com' })
  // One rate limit for each of the next two requests. The first address has no recorded code and
  // is busy. The second has one, though not the newest, and counts as sent.
  for (const _ of [1, 2]) server.standIn.trouble({ on: 'POST /auth/otp/request', status: 429, body: { error: 'too_many' } })
  expect(await requestOtp({ channel: 'email', value: 'sara2@example.com' })).toEqual({ ok: false, busy: true })
  expect(await requestOtp(typo)).toEqual({ ok: true })
  // An accepted code empties the whole list of sent codes, so the same rate limit for the same
  // address now means busy.
  await verifyOtp(typo, '12345')
  server.standIn.trouble({ on: 'POST /auth/otp/request', status: 429, body: { error: 'too_many' } })
  expect(await requestOtp(typo)).toEqual({ ok: false, busy: true })
})

test.each([
  ['', undefined],
  [', even if the first attempt has failed', 503],
])('a code is also sent if the phone gets an account meanwhile%s', async (_, status) => {
  const [mina, reza] = ['mina', 'reza'].map((name) => ({ channel: 'email', value: `${name}${status}@example.com` }) as const)
  await requestOtp(mina!)
  const letGo = server.standIn.hold('POST /auth/otp/request', { status })
  const requested = requestOtp(reza!)
  // Without this wait, the other sign-in could finish before the request is under way, and the
  // account wouldn't change in the middle of it.
  await letGo.reached
  await verifyOtp(mina!, '12345')
  letGo()
  expect(await requested).toEqual({ ok: true })
})

test('after too many attempts, only a new code works', async () => {
  const omid = { channel: 'email', value: 'omid@example.com' } as const
  await requestOtp(omid)
  const faults: unknown[] = []
  for (let n = 0; n < 6; n++) faults.push(await verifyOtp(omid, '99999'))
  // Of six wrong attempts, the slice keeps the fifth and sixth: the fifth is still an ordinary
  // wrong code, and the sixth is rate limited, which `codeErrorOf` reports as `attempts`.
  expect(faults.slice(4)).toEqual([
    { ok: false, why: 'code' },
    { ok: false, why: 'attempts' },
  ])
})

test('a code that can’t be sent gives a reason', async () => {
  expect(await requestOtp({ channel: 'email', value: 'a@nowhere.invalid' })).toEqual({ ok: false, undeliverable: true })
  server.standIn.trouble({ status: 422, body: { error: 'validation', fields: { identity: ['email'] } } })
  expect(await requestOtp({ channel: 'email', value: 'a,b@example.com' })).toEqual({ ok: false, undeliverable: true })
  // The same status as before, but the fault is in another field. `requestCode` blames the address
  // only if the error lists something under `identity`.
  server.standIn.trouble({ status: 422, body: { error: 'validation', fields: { device_id: ['missing'] } } })
  expect(await requestOtp(sara)).toEqual({ ok: false })
  server.standIn.trouble({ drop: 'before', times: 3 })
  expect(await requestOtp(sara)).toEqual({ ok: false, offline: true })
})

test('if the response to an accepted code is empty, the request is repeated and signs in', async () => {
  const leila = { channel: 'email', value: 'leila@example.com' } as const
  await requestOtp(leila)
  // The server has already accepted the code when the body is lost. `isValidResponse` rejects the
  // empty response, and the repeated request must get the account instead of `expired`.
  server.standIn.trouble({ on: 'POST /auth/otp/verify', drop: 'body' })
  expect(await verifyOtp(leila, '12345')).toMatchObject({ ok: true, isNew: true })
  // The sign-in above has stored tokens, so this number is added to that same account.
  const more = { channel: 'phone', value: '+989120000042' } as const
  await requestChannelCode(more)
  server.standIn.trouble({ on: 'POST /me/channel/verify', drop: 'body' })
  expect(await verifyChannelCode(more, '12345')).toEqual({ ok: true, merged: false })
  expect((await getTokenOwner())?.phone).toBe(more.value)
})

test('a mailed link works once', async () => {
  const identity = { channel: 'email', value: 'link@example.com' } as const
  await requestOtp(identity)
  expect(await verifyMagicLink(identity.value)).toMatchObject({ ok: true, isNew: true, identity })
  expect(await verifyMagicLink(identity.value)).toEqual({ ok: false, why: 'refused' })
})

test('a device has one guest account at a time, and three in total', async () => {
  const first = await signInGuest()
  expect(first).toMatchObject({ ok: true, fresh: true })
  // Entering the guest account removed the stored idempotency key, so this request has a new one.
  // The same account comes back because of the device, not because of a repeated request.
  expect(await signInGuest()).toEqual({ ...first, fresh: false })
  // Clearing the guest flag frees the device for another guest account. Rounds 0 and 1 create the
  // second and third, round 2 only clears the flag, and the sign-in after the loop would be the
  // fourth.
  for (let k = 0; k < 3; k++) {
    ;(await getTokenOwner())!.guest = false
    if (k < 2) expect(await signInGuest()).toMatchObject({ fresh: true })
  }
  await expect(signInGuest()).rejects.toThrow('auth.guest.limit')
})

test('a password can be typed with Persian digits, and an older one that has them is sent as typed the second time', async () => {
  const typed = '۱۲۳۴۵۶۷۸'
  const { username } = server.standIn.world.addUser({ phone: '989121234567', password: '12345678' })
  // This user's stored password has the Persian digits themselves, while the one above has
  // 12345678, so the same typed text must work for both.
  const older = server.standIn.world.addUser({ phone: '989121234568', password: typed })
  expect(await passwordLogin('nobody', typed)).toMatchObject({ why: 'invalid' })
  expect(await passwordLogin(username, typed)).toMatchObject({ ok: 'second' })
  // Leaves only the calls of the older account to be counted.
  server.standIn.calls.length = 0
  expect(await passwordLogin(older.username, typed)).toMatchObject({ why: 'invalid' })
  // Also when they have to start again, because the code of the second step has expired.
  for (const _ of 'ab') expect(await passwordLogin(older.username, typed)).toMatchObject({ ok: 'second' })
  // One refused login and two accepted ones make three calls, so no login sends both forms of the
  // password.
  expect(server.standIn.calls).toHaveLength(3)
})

test('a password on a new phone requires a second factor, which stores the tokens', async () => {
  server.standIn.world.addUser({ username: 'mina', name: 'Mina', phone: '989123456789', password: 'long enough' })
  expect(await passwordLogin('mina', 'wrong')).toEqual({ ok: false, why: 'invalid' })
  const first = await passwordLogin('mina', 'long enough')
  expect(first).toMatchObject({ ok: 'second', method: 'phone', masked: expect.stringContaining('•••') })
  // The password alone has stored no tokens. They come with the second step.
  expect(hasSession()).toBe(false)
  const { challenge } = first as { challenge: string }
  // A wrong code is a validation error with status 422, so the challenge isn't expired and can be
  // tried again below.
  expect(await verifySecondFactor(challenge, '00000')).toEqual({ ok: false, expired: false, why: 'refused' })
  server.standIn.trouble({ drop: 'before', times: 3 })
  // After a lost connection the code wasn't checked, so the same challenge and code must still
  // succeed on the next call.
  expect(await verifySecondFactor(challenge, '12345')).toEqual({ ok: false, expired: false, why: 'offline' })
  expect(await verifySecondFactor(challenge, '12345')).toMatchObject({ ok: true, username: 'mina', known: { masked: '+98 912•••6789' } })
  expect((await getTokenOwner())?.username).toBe('mina')
  // The phone is known after the second step, so the password is now enough.
  expect(await passwordLogin('mina', 'long enough')).toMatchObject({ ok: true })
})

test.each([
  ['link', () => verifyMagicLink('mina@example.com')],
  ['password', () => passwordLogin('mina', 'long enough')],
  ['second step', () => verifySecondFactor('challenge-1', '12345')],
])('an error of the server is neither a wrong %s nor a lost connection', async (_, ask) => {
  // `entryFailureOf` turns a 401 into `refused`, but leaves the reason for a 500 as it is, so the
  // user isn't told that their input was wrong.
  server.standIn.trouble({ status: 500, times: 3 })
  expect(await ask()).toMatchObject({ ok: false, why: 'server' })
})

test('too many wrong passwords lock the account', async () => {
  for (let k = 0; k < 5; k++) await passwordLogin('nobody', 'x')
  // `locked` comes from a rate limit, whereas a wrong password gives `invalid`.
  expect(await passwordLogin('nobody', 'x')).toEqual({ ok: false, why: 'locked' })
})

test('without a phone id, the account that the app remembers is offered', async () => {
  const known = { name: 'Sara', photo: null, masked: 'sa•••@example.com', identity: sara }
  server.standIn.calls.length = 0
  // With nothing remembered the result is null, not false, because false stands for a request that
  // failed.
  expect([await recognizeDevice(null), await recognizeDevice(known)]).toEqual([null, known])
  expect(server.standIn.calls).toEqual([])
})

test('a new address is added to the account, or signs in to the account that has it', async () => {
  const { world } = server.standIn
  const user = world.addUser()
  const owner = world.addUser({ email: 'taken@example.com', name: 'Old' })
  // Issues tokens directly, so the test starts signed in without requesting a code.
  await storeTokens(world.issueTokens(user))
  const free = { channel: 'email', value: 'free@example.com' } as const
  // This would be the right code, but none was requested for the address yet, which counts as
  // expired.
  expect(await verifyChannelCode(free, '12345')).toEqual({ ok: false, why: 'expired' })
  await requestChannelCode(free)
  expect(await verifyChannelCode(free, '54321')).toEqual({ ok: false, why: 'code' })
  expect(await verifyChannelCode(free, '12345')).toEqual({ ok: true, merged: false })
  expect(user.email).toBe(free.value)

  const taken = { channel: 'email', value: 'taken@example.com' } as const
  await requestChannelCode(taken)
  expect(await verifyChannelCode(taken, '12345')).toMatchObject({
    ok: true,
    merged: true,
    userId: String(owner.id),
    name: 'Old',
    identity: taken,
  })
  // The stored tokens now belong to the owner of the address, not to the user who asked for the
  // code.
  expect(await getTokenOwner()).toBe(owner)
})

test('switching to the other account works even if responses are lost', async () => {
  const { world } = server.standIn
  await storeTokens(world.issueTokens(world.addUser()))
  const owner = world.addUser({ email: 'lost@example.com' })
  const identity = { channel: 'email', value: 'lost@example.com' } as const
  await requestChannelCode(identity)
  // The requests reach the server and their responses are lost, so the app can't know that the
  // code was accepted.
  server.standIn.trouble({ on: 'POST /me/channel/verify', drop: 'after', times: 3 })
  expect(await verifyChannelCode(identity, '12345')).toEqual({ ok: false, why: 'offline' })
  // The same code must work again here, or the user could never reach the other account after the
  // lost responses.
  expect(await verifyChannelCode(identity, '12345')).toMatchObject({ ok: true, merged: true })
  expect(await getTokenOwner()).toBe(owner)
})

test('password and authenticator', async () => {
  const { world } = server.standIn
  const user = world.addUser()
  await storeTokens(world.issueTokens(user))
  expect(await setPassword('short')).toMatchObject({ ok: false, why: 'weak' })
  expect(await setPassword('long enough')).toMatchObject({ ok: true, security: { password: true } })
  expect(await setPassword('longer still', 'wrong')).toMatchObject({ ok: false, why: 'wrong' })
  // Leaving out the current password gives `state`, while a wrong one gives `wrong`. Neither
  // changes it, so the next line can still remove the first password.
  expect(await setPassword('longer still')).toMatchObject({ ok: false, why: 'state' })
  expect(await removePassword('long enough')).toMatchObject({ ok: true, security: { password: false } })
  expect(await removePassword('long enough')).toMatchObject({ ok: false, why: 'state' })

  // Nothing has been set up yet, so there is no authenticator to confirm.
  expect(await confirmTotp('12345')).toMatchObject({ ok: false, why: 'state' })
  expect(await setupTotp()).toMatchObject({ uri: expect.stringContaining('otpauth://') })
  const on = await confirmTotp('12345')
  expect(on).toMatchObject({ ok: true, security: { totp: true, recovery_left: 10 } })
  const [code = ''] = (on.ok && on.codes) || []
  // Redeeming one recovery code returns a set of ten. The redeemed one is then refused when it is
  // used to turn the authenticator off.
  expect(await redeemRecoveryCode(code)).toMatchObject({ ok: true, codes: { length: 10 } })
  expect(await disableTotp(code)).toMatchObject({ ok: false, why: 'wrong' })
  user.me.flags = { is_admin: true }
  // The code is right this time. The admin flag alone causes the refusal.
  expect(await disableTotp('12345')).toMatchObject({ ok: false, why: 'locked-admin' })
  server.standIn.trouble({ status: 503, times: 3 })
  expect(await disableTotp('12345')).toMatchObject({ ok: false, why: 'busy' })
})

// Null means that the name is allowed, even with capitals and surrounding spaces. The 21 nines
// begin with a digit as 9lives does, but the length is the reason given.
test.each([
  [' Ali_99 ', null],
  ['9lives', 'shape'],
  ['ab', 'short'],
  ['9'.repeat(21), 'long'],
  ['settings', 'reserved'],
])('username %j: %s', (name, why) => expect(checkUsername(name)).toBe(why))

test('names can be changed once a month, and special ones cost gems', async () => {
  const { world } = server.standIn
  // With 250 gems, atlas at 200 is affordable and moon at 300 is not.
  const user = world.addUser({ me: { diamonds: 250 } })
  await storeTokens(world.issueTokens(user))
  world.addUser({ username: 'parisa' })
  expect(await changeUsername('parisa')).toEqual({ ok: false, why: 'taken' })
  expect(await quoteHandle('atlas')).toMatchObject({ available: true, price: 200 })
  expect(await buyHandle('moon', 300)).toEqual({ ok: false, why: 'short' })
  expect(await buyHandle('parisa', 0)).toEqual({ ok: false, why: 'sold' })
  // A successful status with an empty body doesn't tell whether the name was bought, so the
  // outcome is `unsure` instead of a success or a refusal.
  server.standIn.trouble({ on: 'POST /me/handle', status: 200, body: {}, times: 3 })
  expect(await buyHandle('atlas', 200)).toEqual({ ok: false, why: 'unsure' })
  expect(await buyHandle('atlas', 200)).toEqual({ ok: true })
  expect((await listHandles()).data.map(({ handle }) => handle)).not.toContain('atlas')
  // Only `Date` is replaced, so the clock stands still while the timers that requests need keep
  // running.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() })
  // The purchase of atlas is the only name change that has succeeded so far.
  expect(await changeUsername('parvaneh')).toMatchObject({ ok: false, why: 'cooldown', retryAt: expect.any(Number) })
  vi.useRealTimers()
})
