/*
 * Runs sign-outs against the browser's own storage, with the restart mocked. The first test fills
 * storage, databases and caches, leaves one sign-out hanging, finishes it as the next start would,
 * and compares what is left. The second checks which accounts the store still offers.
 */
import { expect, test, vi } from 'vitest'
import { buildSettings } from '#/core/build/buildSettings'
import { setClientHeaders } from '#/core/net/request/requestHeaders'
import { requestOtp, verifyOtp } from '#/core/signIn/signInApi'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { getDeviceId } from './deviceId'
import { SIGNED_OUT, useSessionStore } from './sessionStore'
import { finishSignOut, onSignOut, signOut } from './signOut'
import { getAccessToken, storeTokens } from './tokens'

/**
 * `vi.mock` is hoisted above the imports, so the function it uses must be hoisted too. The real
 * `restartApp` would navigate the test page away.
 */
const restartApp = vi.hoisted(() => vi.fn())
vi.mock('./restartApp', () => ({ restartApp }))

claimStandIn()

const openDatabase = (name: string) =>
  new Promise<IDBDatabase>((resolve) => {
    const request = indexedDB.open(name)
    request.onsuccess = () => resolve(request.result)
  })

test('if the app ends during a sign-out, the next start ends the session and keeps only the phone’s own data', async () => {
  const identity = { channel: 'email', value: 'sara@example.com' } as const
  const known = { name: 'Sara', photo: null, masked: 'sa•••@example.com', identity }
  const device = await getDeviceId()
  setClientHeaders({ deviceId: device.id })
  await requestOtp(identity)
  const entered = await verifyOtp(identity, '12345')
  if (!entered.ok) throw new Error('the sign-in failed')
  useSessionStore.getState().signIn(entered.userId, identity, known, entered.username)
  useSessionStore.getState().setRecovery(identity)
  const token = await getAccessToken()

  // `kv.chess` and `kv.ads.freecoins.7` stay only because the mode is `signOut` and there is an
  // account; the others stay in every mode.
  const phones = ['kv.ads.freecoins.7', 'kv.camera', 'kv.chess', 'kv.link.answered', 'kv.ota.blocked', 'kv.push.tapped']
  for (const key of ['kv.settings', 'kv.perf', 'kv.wallet', 'kv.crash.q', 'elsewhere', ...phones]) localStorage.setItem(key, '{}')
  sessionStorage.setItem('kv.tab', 'x')
  const chat = await openDatabase('kv-chat')
  // `deleteLocalFiles` waits until this connection is closed. Without the handler, the sign-out
  // would never reach the restart.
  chat.onversionchange = () => chat.close()
  for (const name of ['kv-voice-v1', 'kv-assets-v1']) await (await caches.open(name)).put('/a', new Response('a'))

  let tokenSeen: string | null = null
  // Wipers run before `storeTokens()` removes the tokens, so this one must still see the token.
  onSignOut(async () => {
    tokenSeen = await getAccessToken()
    throw new Error('a feature that fails holds nothing up')
  })
  // Code that still runs until the page is gone.
  restartApp.mockImplementation(async () => {
    localStorage.setItem('kv.wallet', 'late')
    await storeTokens({ token: 'late' })
    useSessionStore.getState().setUsername('late')
    expect(() => indexedDB.open('kv-chat')).toThrow()
  })
  // Writes the mode, then waits forever for `endOnServer`, which leaves the same stored state as
  // an app that ended there.
  void signOut('signOut', () => new Promise(() => {}))
  expect(restartApp).not.toHaveBeenCalled()
  await finishSignOut()
  // `signOut` doesn't await the restart, so a failed check inside the mock surfaces only because
  // its promise is awaited here.
  await restartApp.mock.results[0]!.value

  expect(tokenSeen).toBe(token)
  expect((await fetch(`${buildSettings.apiRoot}/me`, { headers: { Authorization: `Bearer ${token}` } })).status).toBe(401)
  // The clock correction and the marks of entries stay, too, and on a busy machine the tokens whose end the server confirms too late.
  expect(
    Object.keys(localStorage)
      .filter((key) => !['kv.clock', 'kv.marks', 'kv.forgetting'].includes(key))
      .sort(),
  ).toEqual(['elsewhere', ...phones, 'kv.device', 'kv.left', 'kv.perf', 'kv.session', 'kv.settings'].sort())
  const session = JSON.parse(localStorage.getItem('kv.session')!).state
  expect(Object.entries(session).filter(([, value]) => value !== null)).toEqual([['known', known]])
  expect(localStorage.getItem('kv.device')).toBe(device.id)
  expect(sessionStorage).toHaveLength(0)
  expect(await indexedDB.databases()).toEqual([])
  expect(await caches.keys()).toEqual(['kv-assets-v1'])
})

// Must run second: `sealStorage` has replaced the storage methods for the whole page, so the first
// test could no longer write its entries.
test('after an account was removed from the phone, none is shown, not even an earlier one that a phone number opens', async () => {
  restartApp.mockReset()
  const session = useSessionStore.getState
  const byNumber = { name: 'Sara', photo: null, masked: '+98 912•••4567', identity: { channel: 'phone', value: '989121234567' } } as const
  const byEmail = { ...byNumber, masked: 'sa•••@example.com', identity: { channel: 'email', value: 'sara@example.com' } } as const
  useSessionStore.setState({ ...SIGNED_OUT, known: byNumber })
  // The store's subscriber has already copied the phone account to `byNumber`, and signing in by
  // email doesn't displace it.
  session().signIn('7', byEmail.identity, byEmail, 'sara')
  expect(session().byNumber).toEqual(byNumber)
  await signOut('forget')
  expect(session()).toMatchObject({ userId: null, known: null, byNumber: null })
})
