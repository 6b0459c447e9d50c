import { expect, test } from 'vitest'
import { MINUTE, SECOND } from '#/lib/time'
import { DAMAGES } from '../damages'
import { startPhone } from '../phones'
import { addSanction } from '../server/routes/standing'
import type { Trouble } from '../server/standIn'
import { giveWholeApps } from '../wholeApp'
import { openPhone, type Phone } from './phone'
import { startTown } from './town'
import { valuesHeld, valuesShown } from './values'

giveWholeApps()

const WAYS: Record<string, (entry: string) => string> = {
  ...DAMAGES,
  lost: () => '',
  'of another version': (entry: string) => JSON.stringify({ ...JSON.parse(entry), version: 99 }),
}

test.each([
  ['kv.privacy', 'with nothing in any field'],
  ['kv.privacy', 'of another version'],
  ['kv.profile', 'with nothing in any field'],
  ['kv.profile', 'lost'],
])('a phone with a damaged entry (%s: %s) takes over the account’s values, and overwrites none', async (entry, way) => {
  const town = await startTown(['Sara', 'Sara'])
  const { server, phones, advanceTime, waitFor } = town
  const [first, second] = phones as [Phone, Phone]
  const { user } = first
  first.runOnPhone(() => {
    first.app.useProfileStore.getState().setBio('Hello')
    first.app.useProfileStore.getState().setPlace({ mode: 'manual', cityId: 'tehran' })
    first.app.usePrivacyStore.getState().setMessageFrom('mutual')
  })
  await advanceTime(5 * SECOND)
  const stored = first.kill()
  stored.set(entry, WAYS[way]!(stored.get(entry)!))
  second.runOnPhone(() => {
    second.app.useProfileStore.getState().setPlace({ mode: 'manual', cityId: 'shiraz' })
    second.app.usePrivacyStore.getState().setShowAge(false)
  })
  await advanceTime(5 * SECOND)
  const held = () => [valuesHeld(user, server.standIn.world), user.me.bio, user.me.settings]
  const before = JSON.stringify(held())
  const next = await waitFor(openPhone(server, user, stored))
  await advanceTime(5 * SECOND)
  expect(JSON.stringify(held())).toBe(before)
  expect(next.app.useProfileStore.getState()).toMatchObject({ bio: 'Hello', place: { cityId: 'shiraz' } })
  expect(next.app.usePrivacyStore.getState()).toMatchObject({ messageFrom: 'mutual', showAge: false })
  next.kill()
  await town.stop()
})

type Act = (phone: Phone) => unknown
const setTheme =
  (...themes: ('light' | 'dark' | 'system')[]): Act =>
  ({ app }) => {
    for (const theme of themes) app.useSettingsStore.getState().setTheme(theme)
  }
const setPromos =
  (...choices: boolean[]): Act =>
  ({ app }) => {
    for (const isOn of choices) app.useNotificationsStore.getState().setChannel('promos', isOn)
  }
const togglesInterest =
  (interest: string): Act =>
  ({ app }) =>
    app.useProfileStore.getState().toggleInterest(interest)

test.each<[string, Act, Trouble, Act, object]>([
  [
    'a choice that was changed back wins over an earlier one on the other phone',
    setTheme('dark'),
    {},
    setTheme('system', 'light'),
    { settings: { theme: 'light' } },
  ],
  [
    'so does a switch for which the server had no value at the start',
    setPromos(false),
    {},
    setPromos(false, true),
    { settings: { notify: { promos: true } } },
  ],
  [
    'a choice that was changed back wins even if the server refuses another one at the same moment',
    setTheme('dark'),
    { saying: 'locale', status: 422 },
    (phone) => {
      setTheme('system', 'light')(phone)
      phone.app.useSettingsStore.getState().setLocale('en')
    },
    { settings: { theme: 'light' } },
  ],
  [
    'an interest chosen on the other phone stays, even if the server’s next responses have no lists',
    togglesInterest('music'),
    { drop: 'lists' },
    togglesInterest('film'),
    { interests: ['film', 'music'] },
  ],
])('%s', async (_, before, trouble, after, held) => {
  const { server, phones, advanceTime, stop } = await startTown(['Sara', 'Sara'])
  const [first, second] = phones as [Phone, Phone]
  first.runOnPhone(() => before(first))
  await advanceTime(5 * SECOND)
  server.standIn.trouble({ times: 3, ...trouble })
  second.runOnPhone(() => after(second))
  await advanceTime(MINUTE)
  expect(first.user.me).toMatchObject(held)
  await stop()
})

test('a text that was typed and deleted on a new phone before the account was read erases nothing', async () => {
  const { server, phones, advanceTime, waitFor, stop } = await startTown(['Sara'])
  const [first] = phones as [Phone]
  first.runOnPhone(() => first.app.useProfileStore.getState().setBio('Hello'))
  await advanceTime(5 * SECOND)
  const next = await waitFor(openPhone(server, first.user, new Map(), true))
  server.standIn.trouble({ on: 'GET /me', status: 503, times: 3 })
  void next.join()
  await advanceTime(3 * SECOND)
  next.runOnPhone(() => {
    next.app.useProfileStore.getState().setBio('a')
    next.app.useProfileStore.getState().setBio('')
  })
  await advanceTime(MINUTE)
  expect([first.user.me.bio, next.app.useProfileStore.getState().bio]).toEqual(['Hello', 'Hello'])
  next.kill()
  await stop()
})

test('an online status that was hidden again stays hidden after a restart with full storage', async () => {
  const { server, phones, advanceTime, waitFor, stop } = await startTown(['Sara'])
  const phone = phones[0]!
  const { user } = phone
  for (const isShown of [false, true, false]) {
    phone.runOnPhone(() => phone.app.usePrivacyStore.getState().setShowOnline(isShown))
    phone.setStorageFull(true)
    await advanceTime(5 * SECOND)
  }
  const next = await waitFor(phone.restart())
  await advanceTime(MINUTE)
  expect([valuesHeld(user, server.standIn.world).presence, next.app.usePrivacyStore.getState().showOnline]).toEqual([false, false])
  next.kill()
  await stop()
})

test('a phone that was restarted during a request lets another phone return to the same choice', async () => {
  const { phones, advanceTime, waitFor, stop } = await startTown(['Sara', 'Sara'])
  const [first, second] = phones as [Phone, Phone]
  const { user } = first
  second.loseReply(1)
  second.runOnPhone(() => setTheme('dark')(second))
  await advanceTime(SECOND)
  const next = await waitFor(second.restart())
  for (const theme of ['system', 'dark'] as const) {
    first.runOnPhone(() => setTheme(theme)(first))
    await advanceTime(5 * SECOND)
    await waitFor(next.runOnPhone(() => next.app.resyncSession()))
  }
  await advanceTime(2 * MINUTE)
  expect([user.me.settings, next.app.useSettingsStore.getState()]).toMatchObject([{ theme: 'dark' }, { theme: 'dark' }])
  next.kill()
  await stop()
})

const ludoOf = (phone: Pick<Phone, 'runOnPhone'>) =>
  phone.runOnPhone(async () => ({
    ...(await import('#/games/ludo/stall/ludoLoadout')),
    ...(await import('#/games/ludo/stall/ludoPawnSets')),
  }))

test.each(['a restricted account on a new phone', 'a guest whose settings the server refuses'])(
  '%s causes no endless requests',
  async (who) => {
    const { server, phones, advanceTime, waitFor, stop } = await startTown(['Sara'])
    const { standIn } = server
    let { user } = phones[0]!
    phones[0]!.kill()
    const isGuest = who.startsWith('a guest')
    if (isGuest) {
      user = standIn.world.addUser({ name: 'Guest', email: 'g@example.com', me: { consents: { terms: '1.0' } } })
      standIn.trouble({ on: 'PATCH /me/settings', saying: 'notify', status: 422, times: 99999 })
    } else {
      addSanction(standIn, user, { scope: 'all', reason: 'spam' }, null)
    }
    const phone = await waitFor(openPhone(server, user, isGuest ? new Map() : undefined, isGuest))
    if (isGuest) phone.runOnPhone(() => phone.app.useNotificationsStore.getState().setChannel('promos', false))
    await waitFor(phone.join())
    await advanceTime(MINUTE)
    standIn.calls.length = 0
    await advanceTime(MINUTE)
    const count = standIn.calls.length
    phone.kill()
    await stop()
    expect(count).toBeLessThan(20)
  },
)

test('the photos’ order follows the other phone after an order whose response was lost', async () => {
  const { server, phones, advanceTime, waitFor, stop } = await startTown(['Sara', 'Sara'])
  const [a, b] = phones as [Phone, Phone]
  const me = a.user.me as { photos: { id: number; url: string; is_avatar: boolean }[] }
  const third = me.photos.pop()!
  const read = async () => {
    for (const phone of [a, b]) await waitFor(phone.runOnPhone(() => phone.app.resyncSession()))
    await advanceTime(5 * SECOND)
  }
  await read()
  a.loseReply(9)
  a.runOnPhone(() => a.app.useProfileStore.getState().movePhoto(1, 0))
  await advanceTime(SECOND)
  a.setOnLine(false)
  a.loseReply(0)
  a.runOnPhone(() => a.app.useProfileStore.getState().setPhotoAt(1, null, true))
  a.setOnLine(true)
  await advanceTime(MINUTE)
  me.photos.push(third, { ...third, id: 9999, url: third.url.replace('p2', 'p5') })
  await read()
  server.standIn.calls.length = 0
  b.runOnPhone(() => b.app.useProfileStore.getState().movePhoto(2, 0))
  await advanceTime(MINUTE)
  for (let k = 0; k < 3; k++) await read()
  const faces = server.standIn.calls.filter(({ path }) => path.endsWith('/avatar')).length
  const all = [valuesShown(a).photos, valuesShown(b).photos, valuesHeld(a.user, server.standIn.world).photos]
  await stop()
  expect([faces, ...all]).toEqual([1, ...Array(3).fill(['p5', 'p1', 'p2'])])
})

test('a place that was hidden on the other phone stays hidden, even if the cities arrive late', async () => {
  const { server, phones, advanceTime, waitFor, stop } = await startTown(['Sara', 'Sara'])
  const [a, b] = phones as [Phone, Phone]
  const { user } = a
  a.runOnPhone(() => a.app.useProfileStore.getState().setPlace({ mode: 'manual', cityId: 'tehran' }))
  await advanceTime(5 * SECOND)
  const stored = a.kill()
  stored.delete('kv.bootstrap')
  await waitFor(b.runOnPhone(() => b.app.resyncSession()))
  await advanceTime(5 * SECOND)
  b.runOnPhone(() => b.app.useProfileStore.getState().setPlace({ mode: 'off', cityId: 'tehran' }))
  await advanceTime(5 * SECOND)
  expect(user.me.place).toEqual({ mode: 'off' })
  server.standIn.trouble({ on: 'GET /app/bootstrap', status: 503, times: 2 })
  const next = await waitFor(openPhone(server, user, stored))
  await advanceTime(MINUTE)
  next.kill()
  await stop()
  expect(user.me.place).toEqual({ mode: 'off' })
})

test('one damaged field of the profile’s entry doesn’t bring back old texts', async () => {
  const { server, phones, advanceTime, waitFor, stop } = await startTown(['Sara', 'Sara'])
  const [a, b] = phones as [Phone, Phone]
  const { user } = a
  a.runOnPhone(() => a.app.useProfileStore.getState().setBio('Hello'))
  await advanceTime(5 * SECOND)
  const stored = a.kill()
  const entry = JSON.parse(stored.get('kv.profile')!)
  entry.state.verify = 5
  stored.set('kv.profile', JSON.stringify(entry))
  b.runOnPhone(() => b.app.useProfileStore.getState().setBio('New'))
  await advanceTime(5 * SECOND)
  const next = await waitFor(openPhone(server, user, stored))
  await advanceTime(MINUTE)
  next.kill()
  await stop()
  expect(user.me.bio).toBe('New')
})

test('ludo pawns that were chosen offline survive a restart', async () => {
  const { phones, advanceTime, waitFor, stop } = await startTown(['Sara'])
  const a = phones[0]!
  const { wearLudoItem, LUDO_PAWN_LIST } = await waitFor(ludoOf(a))
  const [, one, other] = LUDO_PAWN_LIST.map(({ id }) => id)
  a.runOnPhone(() => wearLudoItem('pawns', one!))
  await advanceTime(5 * SECOND)
  a.setOnLine(false)
  a.runOnPhone(() => wearLudoItem('pawns', other!))
  await advanceTime(5 * SECOND)
  const next = await waitFor(a.restart())
  await advanceTime(MINUTE)
  next.kill()
  await stop()
  expect(a.user.me.settings).toMatchObject({ games: { ludoPawns: other } })
})

test('a wish that was added on the other phone stays when an earlier one arrives late', async () => {
  const { phones, advanceTime, waitFor, callAs, stop } = await startTown(['Sara', 'Sara'])
  const [a, b] = phones as [Phone, Phone]
  await waitFor(a.runOnPhone(() => a.app.loadMyWishes()))
  a.setOnLine(false)
  void a.runOnPhone(() => a.app.saveWishes(['tea']))
  await advanceTime(MINUTE)
  await waitFor(b.runOnPhone(() => b.app.loadMyWishes()))
  await waitFor(b.runOnPhone(() => b.app.saveWishes(['rose'])))
  a.setOnLine(true)
  await advanceTime(MINUTE)
  const { wishes } = (await waitFor(callAs(a.user, 'GET /me/gifts/wishes'))) as { wishes: string[] }
  await stop()
  expect(wishes.sort()).toEqual(['rose', 'tea'])
})

test('ludo pawns that were chosen offline are sent at the next start, not when ludo is opened', async () => {
  const { server, phones, advanceTime, waitFor, stop } = await startTown(['Sara'])
  const a = phones[0]!
  const { wearLudoItem, LUDO_PAWN_LIST } = await waitFor(ludoOf(a))
  const chosen = LUDO_PAWN_LIST[2]!.id
  a.setOnLine(false)
  a.runOnPhone(() => wearLudoItem('pawns', chosen))
  await advanceTime(5 * SECOND)
  // A start that loads only what the app itself loads.
  const phone = startPhone(a.kill())
  const startApp = async () => {
    const { buildSettings } = await import('#/core/build/buildSettings')
    Object.assign(buildSettings, { apiRoot: `${server.origin}/v1`, realtimeOrigin: server.origin })
    const { keepSessionInSync, syncSession } = await import('#/app/session/sessionSync')
    keepSessionInSync()
    await syncSession()
  }
  await waitFor(phone.runOnPhone(startApp))
  await advanceTime(MINUTE)
  phone.kill()
  await stop()
  expect(a.user.me.settings).toMatchObject({ games: { ludoPawns: chosen } })
})

test('a request that arrives late undoes nothing after two timeouts within a minute', async () => {
  const { phones, advanceTime, stop } = await startTown(['Sara'])
  const a = phones[0]!
  const chooseTheme = (theme: 'dark' | 'system' | 'light') => a.runOnPhone(() => a.app.useSettingsStore.getState().setTheme(theme))
  a.delayRequests([MINUTE, 0])
  chooseTheme('dark')
  await advanceTime(58 * SECOND)
  a.delayRequests([MINUTE, 0])
  chooseTheme('system')
  await advanceTime(21 * SECOND)
  a.delayRequests()
  chooseTheme('light')
  await advanceTime(20 * SECOND)
  await advanceTime(3 * MINUTE)
  await stop()
  expect(a.user.me.settings).toMatchObject({ theme: 'light' })
})

test('readings without a change are no news, even if the server remembers a hidden city', async () => {
  const { phones, advanceTime, waitFor, stop } = await startTown(['Sara'])
  const a = phones[0]!
  a.user.me.place = { mode: 'off', city_id: 1 }
  await waitFor(a.runOnPhone(() => a.app.resyncSession()))
  await advanceTime(5 * SECOND)
  let news = 0
  a.runOnPhone(() => a.app.placeValue.onChange(() => news++))
  for (let k = 0; k < 3; k++) await waitFor(a.runOnPhone(() => a.app.resyncSession()))
  await advanceTime(5 * SECOND)
  await stop()
  expect(news).toBe(0)
})

test.each<[string, string, Act]>([
  ['wishes', 'PUT /me/gifts/wishes', ({ app }) => void app.saveWishes(['tea'])],
  ['interests', 'PATCH /me/profile', togglesInterest('film')],
])('while the server takes no %s, the phone repeats them with increasing pauses', async (_, on, act) => {
  const { server, phones, advanceTime, stop } = await startTown(['Sara'])
  const [phone] = phones as [Phone]
  server.standIn.trouble({ on, status: 503, times: 99999 })
  phone.runOnPhone(() => act(phone))
  await advanceTime(MINUTE)
  const attempts = server.standIn.calls.filter(({ method, path }) => `${method} ${path}` === on).length
  await stop()
  expect(attempts).toBeGreaterThan(1)
  expect(attempts).toBeLessThan(15)
})
