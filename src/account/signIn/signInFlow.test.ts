import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { buildSettings } from '#/core/build/buildSettings'
import { giveLocalStorage } from '../../../dev/localStorage'
import { startStandIn } from '../../../dev/server/standIn'

let server: Awaited<ReturnType<typeof startStandIn>>
beforeAll(async () => {
  server = await startStandIn()
  // The origin is known once the server has started, so the setting is changed here and not in a
  // static configuration.
  buildSettings.apiRoot = `${server.origin}/v1`
})
afterAll(() => server.stop())
giveLocalStorage()

/**
 * Emptying the module registry makes the next import build new stores, as a launch of the app
 * would. The new buildSettings has lost the test's API root, so it is set again before the flow is
 * imported. Functions imported earlier still belong to the old stores, so callers must use the
 * ones returned here.
 */
async function restartApp() {
  vi.resetModules()
  ;(await import('#/core/build/buildSettings')).buildSettings.apiRoot = `${server.origin}/v1`
  return import('./signInFlow')
}

test('after going back and entering another address, the late response for the first one is ignored', async () => {
  const { continueWithEmail, sendAgain, stepBack, typeEmail, useSignInFlow } = await import('./signInFlow')
  // A getter and not a snapshot, so that flow() reads the current state after each step.
  const flow = useSignInFlow.getState
  typeEmail('first@example.com')
  await continueWithEmail()
  expect(flow()).toMatchObject({ step: 'code', status: 'idle' })

  const first = server.standIn.hold('POST /auth/otp/request')
  sendAgain()
  // Going back before the request has reached the server would not produce the late response that
  // this test is about.
  await first.reached
  stepBack()
  typeEmail('second@example.com')
  const second = server.standIn.hold('POST /auth/otp/request')
  const isSent = continueWithEmail()
  await second.reached
  // Reading the body shows that the late response has arrived in the client. Without this wait,
  // the second response could be released first, and the test would pass without the overlap it
  // needs.
  const read = vi.spyOn(Response.prototype, 'text')
  first()
  await vi.waitFor(() => expect(read).toHaveBeenCalled())
  second()
  await isSent
  expect(flow()).toMatchObject({ step: 'code', sentTo: { value: 'second@example.com' } })
})

test('going back removes the error of “Send again”', async () => {
  const { continueWithEmail, sendAgain, stepBack, typeEmail, useSignInFlow } = await import('./signInFlow')
  typeEmail('fifth@example.com')
  await continueWithEmail()
  server.standIn.trouble({ on: 'POST /auth/otp/request', status: 422, body: { error: 'validation' } })
  sendAgain()
  // sendAgain isn't awaited, so the test polls until the error is there. Stepping back earlier
  // would prove nothing about removing it.
  await vi.waitFor(() => expect(useSignInFlow.getState().identityError).not.toBeNull())
  stepBack()
  expect(useSignInFlow.getState()).toMatchObject({ step: 'identity', identityError: null })
})

test('while another code is on its way, the first one signs in', async () => {
  const { checkCode, continueWithEmail, sendAgain, typeEmail, useSignInFlow } = await import('./signInFlow')
  typeEmail('fourth@example.com')
  await continueWithEmail()
  const letGo = server.standIn.hold('POST /auth/otp/request')
  sendAgain()
  await letGo.reached
  // Sending has a flag of its own, which leaves the status 'idle' and the code field usable during
  // the request.
  expect(useSignInFlow.getState()).toMatchObject({ status: 'idle', sending: true })
  await checkCode('123456')
  expect(useSignInFlow.getState()).toMatchObject({ status: 'welcome', sending: false })
  letGo()
  // The second argument replaces the whole state instead of merging into it. The next test thus
  // starts without this one's finished sign-in.
  useSignInFlow.setState(useSignInFlow.getInitialState(), true)
})

test('a password sign-in cancels the guest account, and accepts no terms that the user hasn’t seen', async () => {
  const { choosePassword, enterAsGuest, signInWithPassword, useSignInFlow } = await import('./signInFlow')
  const { SIGNED_OUT, useSessionStore } = await import('#/core/session/sessionStore')
  const { storeTokens } = await import('#/core/session/tokens')
  const { useProfileStore } = await import('../profileStore')
  // Tokens, session and profile are cleared together because the test before has signed in.
  await storeTokens()
  useSessionStore.setState(SIGNED_OUT)
  useProfileStore.getState().reset()
  const user = server.standIn.world.addUser({ username: 'mina', password: 'long enough' })
  const letGo = server.standIn.hold('POST /auth/guest')
  const guest = enterAsGuest()
  await letGo.reached
  // The user changes to the password while the guest request is held. Its response then arrives
  // too late and must leave the session without a user or a guest.
  choosePassword()
  letGo()
  await guest
  expect(useSessionStore.getState()).toMatchObject({ userId: null, guestAt: null })
  useSignInFlow.setState({ login: 'mina', password: 'long enough' })
  await signInWithPassword()
  expect(useSessionStore.getState().userId).toBe(String(user.id))
  // The profile was reset above, so any consent found here would come from the cancelled guest
  // entry or from the password sign-in.
  expect(useProfileStore.getState().consent).toBeNull()
})

test('a phone whose guest account is banned enters none, and learns why', async () => {
  const { enterAsGuest, useSignInFlow } = await import('./signInFlow')
  const { SIGNED_OUT, useSessionStore } = await import('#/core/session/sessionStore')
  const { useAccountStore } = await import('#/core/access/accountStore')
  const { storeTokens } = await import('#/core/session/tokens')
  await storeTokens()
  useSessionStore.setState(SIGNED_OUT)
  server.standIn.trouble({ on: 'POST /auth/guest', status: 401, body: { error: 'banned', reason: 'spam' } })
  await enterAsGuest()
  expect(useSessionStore.getState().guestAt).toBeNull()
  // The flow gets a message key for the form, while the account store gets the reason from the
  // response body.
  expect(useSignInFlow.getState().identityError).toBe('auth.banned')
  expect(useAccountStore.getState().banned).toMatchObject({ reason: 'spam' })
  // The stores are shared with the following tests, so the ban is removed again.
  useAccountStore.getState().setBanned(null)
  useSignInFlow.setState(useSignInFlow.getInitialState(), true)
})

test('a code that was requested before entering as a guest opens no further step', async () => {
  const { continueWithEmail, enterAsGuest, typeEmail, useSignInFlow } = await import('./signInFlow')
  typeEmail('sixth@example.com')
  const sendCode = server.standIn.hold('POST /auth/otp/request')
  const isSent = continueWithEmail()
  await sendCode.reached
  const createAccount = server.standIn.hold('POST /auth/guest')
  const isGuest = enterAsGuest()
  await createAccount.reached
  // The code's response is released while the guest entry is still held. It must neither open the
  // code step nor end the 'entering' status, which belongs to the newer action.
  sendCode()
  await isSent
  expect(useSignInFlow.getState()).toMatchObject({ step: 'identity', status: 'entering' })
  createAccount()
  await isGuest
  expect(useSignInFlow.getState().status).toBe('idle')
  const { SIGNED_OUT, useSessionStore } = await import('#/core/session/sessionStore')
  // It is the account whose response was ignored in an earlier test, so nobody is asked whose it is.
  expect(useSessionStore.getState()).toMatchObject({ isNew: true, userId: expect.any(String) })
  await (await import('#/core/session/tokens')).storeTokens()
  useSessionStore.setState(SIGNED_OUT)
})

test('if “Send again” is refused, the user is told, and the first code still works', async () => {
  const { checkCode, continueWithEmail, sendAgain, stepBack, typeEmail, useSignInFlow } = await import('./signInFlow')
  const refuse = () => server.standIn.trouble({ on: 'POST /auth/otp/request', status: 429, body: { error: 'too_many' } })
  stepBack()
  typeEmail('seventh@example.com')
  await continueWithEmail()
  // Remembered to show that a refused request doesn't move the time of the next one.
  const { resendAt } = useSignInFlow.getState()
  refuse()
  sendAgain()
  await vi.waitFor(() => expect(useSignInFlow.getState().identityError).toBe('auth.error.wait'))
  expect(useSignInFlow.getState()).toMatchObject({ step: 'code', resendAt })
  // Somebody who only returns to the code isn't refused.
  stepBack()
  // With another refusal prepared, continuing with the unchanged address must still lead to the
  // code, with the old resendAt and no error.
  refuse()
  await continueWithEmail()
  expect(useSignInFlow.getState()).toMatchObject({ step: 'code', resendAt, identityError: null })
  await checkCode('123456')
  expect(useSignInFlow.getState().status).toBe('welcome')
  useSignInFlow.setState(useSignInFlow.getInitialState(), true)
})

test('a code that couldn’t be checked stays, and can be sent again', async () => {
  const { checkCode, continueWithEmail, typeCode, typeEmail, useSignInFlow } = await import('./signInFlow')
  typeEmail('eighth@example.com')
  await continueWithEmail()
  // A busy server says nothing about the code, so 123456 stays in the field for another try. A
  // rejected code is cleared.
  for (const [status, code, codeError] of [
    [503, '123456', 'failure.busy'],
    [422, '', 'auth.code.wrong'],
  ] as const) {
    // The trouble covers up to three requests, so a repeated attempt would meet it too.
    // endTroubles removes what is left before the next case.
    server.standIn.trouble({ on: 'POST /auth/otp/verify', status, body: {}, times: 3 })
    typeCode('123456')
    await checkCode('123456')
    expect(useSignInFlow.getState()).toMatchObject({ status: 'idle', code, codeError })
    server.standIn.endTroubles()
  }
})

test('after a restart, the sign-in continues with the code that was sent', async () => {
  const { continueWithEmail, stepBack, typeEmail } = await import('./signInFlow')
  // The test before ends at the code step, so this one has to leave it before typing an address.
  stepBack()
  typeEmail('ninth@example.com')
  await continueWithEmail()
  // From here on the test uses the new instance's functions and store; the old ones would hide
  // whether anything was restored.
  const { checkCode, useSignInFlow } = await restartApp()
  expect(useSignInFlow.getState()).toMatchObject({ step: 'code', email: 'ninth@example.com', sentTo: { value: 'ninth@example.com' } })
  await checkCode('123456')
  expect(useSignInFlow.getState().status).toBe('welcome')
  // A second restart shows that a completed sign-in is forgotten and doesn't bring the code step
  // back.
  expect((await restartApp()).useSignInFlow.getState().step).toBe('identity')
})

test.each([
  ['opens again for a guest who was reading the mail with their code', -1, true],
  ['stays closed for a user who preferred to enter as a guest', 1, false],
])('after a restart, the sheet %s', async (_, entersLater, opens) => {
  const { continueWithEmail, stepBack, typeEmail, useSignInFlow } = await restartApp()
  stepBack()
  typeEmail(`guest${entersLater}@example.com`)
  await continueWithEmail()
  const { SIGNED_OUT, useSessionStore } = await import('#/core/session/sessionStore')
  // The factor places the guest entry five seconds before or after the present: -1 means that the
  // code was requested after entering, 1 that the user entered later. Only the first case should
  // open the sheet.
  useSessionStore.setState({ ...SIGNED_OUT, guestAt: Date.now() + entersLater * 5000 })
  const { reopenAtCode } = await restartApp()
  reopenAtCode()
  const { whenFree } = await import('#/ui/navigation/interruptions/whenFree')
  // Waiting for a turn gives the sheet its chance to open. Checking at once could pass the closed
  // case too early.
  await new Promise<void>((resolve) => whenFree('result', resolve))
  expect((await import('../signInPromptStore')).useSignInPromptStore.getState().open).toBe(opens)
  ;(await import('#/core/session/sessionStore')).useSessionStore.setState(SIGNED_OUT)
  ;(await import('#/core/signIn/signInApi')).forgetSentCode()
  useSignInFlow.setState(useSignInFlow.getInitialState(), true)
})

test('a guest account opens only if the user expects it', async () => {
  const { continueAsKnown, enterAsGuest, useSignInFlow } = await import('./signInFlow')
  const { SIGNED_OUT, useSessionStore } = await import('#/core/session/sessionStore')
  const { storeTokens } = await import('#/core/session/tokens')
  const leave = async () => {
    await storeTokens()
    useSessionStore.setState(SIGNED_OUT)
  }
  const userId = () => useSessionStore.getState().userId
  await leave()
  await enterAsGuest()
  // An earlier test may have created the account.
  if (!userId()) await continueAsKnown(useSignInFlow.getState().guest!)
  const first = server.standIn.world.users.get(Number(userId()))!

  await leave()
  await enterAsGuest()
  // An existing guest account isn't opened unasked. The flow offers it in `guest` with a message,
  // and continueAsKnown opens it once the user agrees.
  expect(userId()).toBeNull()
  const { guest, identityError } = useSignInFlow.getState()
  expect([guest?.masked, identityError]).toEqual([first.username, 'auth.guest.exists'])
  // Without a response, nobody enters an empty account in its place.
  server.standIn.trouble({ on: 'POST /auth/guest', drop: 'before', times: 99 })
  await continueAsKnown(guest!)
  // A null guestAt shows that the failed attempt hasn't started a local guest session either.
  expect([useSessionStore.getState().guestAt, useSignInFlow.getState().identityError]).toEqual([null, 'auth.error.offline'])
  server.standIn.endTroubles()
  await continueAsKnown(guest!)
  expect(userId()).toBe(String(first.id))

  // On another phone, the server creates a new account.
  first.guest = false
  await leave()
  await continueAsKnown(guest!)
  // The user asked for a particular account, so a different one from the server isn't entered. The
  // direct enterAsGuest below then accepts a new account.
  expect([userId(), useSignInFlow.getState().identityError]).toEqual([null, 'auth.guest.elsewhere'])
  await enterAsGuest()
  expect(userId()).not.toBeNull()
  await leave()
})

test('an account that opens with a phone number is still offered after somebody else has used the phone', async () => {
  const { checkCode, chooseOtherAccount, clearFinishedFlow, continueAsKnown, continueWithEmail, typeEmail } = await import('./signInFlow')
  const { SIGNED_OUT, useSessionStore } = await import('#/core/session/sessionStore')
  const session = useSessionStore.getState
  const identity = { channel: 'phone', value: '989121234567' } as const
  const sara = { name: 'Sara', photo: null, masked: '+98 912•••4567', identity }
  const { id } = server.standIn.world.addUser({ name: 'Sara', phone: identity.value })
  useSessionStore.setState({ ...SIGNED_OUT, known: sara })
  chooseOtherAccount()
  // The card is gone, but the phone account must be remembered elsewhere, as the end of this test
  // relies on its return.
  expect(session().known).toBeNull()
  typeEmail('brother@example.com')
  await continueWithEmail()
  await checkCode('123456')
  expect(session().known?.identity?.channel).toBe('email')
  clearFinishedFlow()

  // The known account is put back by hand after signing out, so that chooseOtherAccount has the
  // email account to dismiss.
  const { known } = session()
  await (await import('#/core/session/tokens')).storeTokens()
  useSessionStore.setState({ ...SIGNED_OUT, known })
  chooseOtherAccount()
  // Dismissing the email account brings back the one with the phone number instead of leaving the
  // card empty.
  expect(session().known).toEqual(sara)
  await continueAsKnown(sara)
  await checkCode('123456')
  expect(session().userId).toBe(String(id))
  // She adds an email address, and can type that from now on.
  session().setIdentity({ channel: 'email', value: 'sara@example.com' })
  chooseOtherAccount()
  // Once the account has an email address, dismissing it leaves nothing to offer, and no copy is
  // kept by number.
  expect(session()).toMatchObject({ known: null, byNumber: null })
  clearFinishedFlow()
  await (await import('#/core/session/tokens')).storeTokens()
  useSessionStore.setState(SIGNED_OUT)
})

test('a guest whose account doesn’t open here any more is told so before anything is replaced', async () => {
  const { continueAsKnown, enterAsGuest, useSignInFlow } = await import('./signInFlow')
  const { useSessionStore } = await import('#/core/session/sessionStore')
  const { useLeaveQuestion } = await import('#/core/session/leaving')
  const { storeTokens } = await import('#/core/session/tokens')
  await enterAsGuest()
  if (!useSessionStore.getState().userId) await continueAsKnown(useSignInFlow.getState().guest!)
  // With this flag off, the server no longer gives this phone the old guest account.
  server.standIn.world.users.get(Number(useSessionStore.getState().userId))!.guest = false
  // The server has ended the session.
  const known = { name: '', photo: null, masked: 'guest', identity: null, guest: true }
  await storeTokens()
  // A set endedAt with no user describes a session that was ended by the server and not by the
  // user.
  useSessionStore.setState({ userId: null, guestAt: null, username: null, endedAt: Date.now(), known })
  // Not awaited, because a question about leaving would keep the call waiting for an answer. The
  // test could then hang instead of failing at the check below.
  void continueAsKnown(known)
  await vi.waitFor(() => expect(useSignInFlow.getState().identityError).toBe('auth.guest.elsewhere'))
  expect(useLeaveQuestion.getState().question).toBeNull()
  expect(useSessionStore.getState().endedAt).toBeNull()
  await enterAsGuest()
  expect(useSessionStore.getState().userId).not.toBeNull()
  await storeTokens()
  useSessionStore.setState({ userId: null, guestAt: null, username: null })
})

test('after signing in with the link from the mail, the code is no longer asked for', async () => {
  const { clearFinishedFlow, continueWithEmail, stepBack, typeEmail, useSignInFlow } = await import('./signInFlow')
  stepBack()
  typeEmail('tenth@example.com')
  await continueWithEmail()
  clearFinishedFlow()
  // An unused code is not a finished sign-in, so the first clearFinishedFlow must keep the step.
  expect(useSignInFlow.getState().step).toBe('code')
  // The link is verified through the API module, past the flow, which therefore learns of it at
  // the next clearFinishedFlow.
  expect(await (await import('#/core/signIn/signInApi')).verifyMagicLink('tenth@example.com')).toMatchObject({ ok: true })
  clearFinishedFlow()
  expect(useSignInFlow.getState().step).toBe('identity')
})

test('the code of the second step can be sent again, and still works after a restart', async () => {
  const { sendAgain, signInWithPassword, useSignInFlow } = await import('./signInFlow')
  const { id } = server.standIn.world.addUser({ username: 'mina_k', email: 'mina@example.com', password: 'night sky' })
  // Starts directly at the password step, replacing whatever the previous test left in the flow.
  useSignInFlow.setState({ ...useSignInFlow.getInitialState(), step: 'password', login: 'mina_k', password: 'night sky' }, true)
  await signInWithPassword()
  const { step, second } = useSignInFlow.getState()
  expect(step).toBe('second')
  sendAgain()
  await vi.waitFor(() => expect(useSignInFlow.getState()).toMatchObject({ status: 'idle', step: 'second' }))
  const newest = useSignInFlow.getState().second
  // Sending again yields a new challenge, and the flow must keep that one, since the restart below
  // has to restore the newest.
  expect(newest?.challenge).not.toBe(second?.challenge)
  // The phone may end the app while the user looks for the code.
  const restarted = await restartApp()
  expect(restarted.useSignInFlow.getState()).toMatchObject({ step: 'second', second: newest })
  await restarted.checkSecondFactor('123456')
  // Imported after the restart, so this is the session store that the restarted flow writes to.
  const { useSessionStore } = await import('#/core/session/sessionStore')
  expect(useSessionStore.getState().userId).toBe(String(id))
  expect((await restartApp()).useSignInFlow.getState().step).toBe('identity')
})

test('a code without remaining attempts isn’t presented as a new one', async () => {
  const { checkCode, continueWithEmail, stepBack, typeEmail, useSignInFlow } = await import('./signInFlow')
  typeEmail('third@example.com')
  await continueWithEmail()
  // Repeats a wrong code until the message changes from a wrong code to no attempts left.
  for (let tries = 0; tries < 6; tries++) await checkCode('999999')
  expect(useSignInFlow.getState().codeError).toBe('auth.code.attempts')
  stepBack()
  // Empties the log, so that the last check sees just the requests made after stepping back.
  server.standIn.calls.length = 0
  await continueWithEmail()
  expect(useSignInFlow.getState()).toMatchObject({ step: 'code', status: 'idle', codeError: 'auth.code.attempts' })
  // Returning with the same address asks the server for nothing, and the message about the
  // attempts stays, so the used-up code doesn't look freshly sent.
  expect(server.standIn.calls).toEqual([])
})
