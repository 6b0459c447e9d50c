import { expect, test } from 'vitest'
import { MINUTE, SECOND } from '#/lib/time'
import { DAMAGES } from '../damages'
import { startPhone } from '../phones'
import { sanction } from '../server/routes/standing'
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
  const town = await startTown()
  const { server, phones, pass, until } = town
  const [first, , second] = phones as [Phone, Phone, Phone]
  const { user } = first
  first.on(() => {
    first.app.useProfileStore.getState().setBio('Hello')
    first.app.useProfileStore.getState().setPlace({ mode: 'manual', cityId: 'tehran' })
    first.app.usePrivacyStore.getState().setMessageFrom('mutual')
  })
  await pass(5 * SECOND)
  const stored = first.kill()
  stored.set(entry, WAYS[way]!(stored.get(entry)!))
  second.on(() => {
    second.app.useProfileStore.getState().setPlace({ mode: 'manual', cityId: 'shiraz' })
    second.app.usePrivacyStore.getState().setShowAge(false)
  })
  await pass(5 * SECOND)
  const held = () => [valuesHeld(user, server.standIn.world), user.me.bio, user.me.settings]
  const before = JSON.stringify(held())
  const next = await until(openPhone(server, user, stored))
  await pass(5 * SECOND)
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
  const { server, phones, pass, stop } = await startTown()
  const [first, , second] = phones as [Phone, Phone, Phone]
  first.on(() => before(first))
  await pass(5 * SECOND)
  server.standIn.trouble({ times: 3, ...trouble })
  second.on(() => after(second))
  await pass(MINUTE)
  expect(first.user.me).toMatchObject(held)
  await stop()
})

test('a text that was typed and deleted on a new phone before the account was read erases nothing', async () => {
  const { server, phones, pass, until, stop } = await startTown()
  const [first] = phones as [Phone]
  first.on(() => first.app.useProfileStore.getState().setBio('Hello'))
  await pass(5 * SECOND)
  const next = await until(openPhone(server, first.user, new Map(), true))
  server.standIn.trouble({ on: 'GET /me', status: 503, times: 3 })
  void next.join()
  await pass(3 * SECOND)
  next.on(() => {
    next.app.useProfileStore.getState().setBio('a')
    next.app.useProfileStore.getState().setBio('')
  })
  await pass(MINUTE)
  expect([first.user.me.bio, next.app.useProfileStore.getState().bio]).toEqual(['Hello', 'Hello'])
  next.kill()
  await stop()
})

test('an online status that was hidden again stays hidden after a restart with full storage', async () => {
  const { server, phones, pass, until, stop } = await startTown()
  const phone = phones[1]!
  const { user } = phone
  for (const isShown of [false, true, false]) {
    phone.on(() => phone.app.usePrivacyStore.getState().setShowOnline(isShown))
    phone.fill(true)
    await pass(5 * SECOND)
  }
  const next = await until(phone.restart())
  await pass(MINUTE)
  expect([valuesHeld(user, server.standIn.world).presence, next.app.usePrivacyStore.getState().showOnline]).toEqual([false, false])
  next.kill()
  await stop()
})

test('a phone that was restarted during a request lets another phone return to the same choice', async () => {
  const { phones, pass, until, stop } = await startTown()
  const [first, , second] = phones as [Phone, Phone, Phone]
  const { user } = first
  second.loseReply(1)
  second.on(() => setTheme('dark')(second))
  await pass(SECOND)
  const next = await until(second.restart())
  for (const theme of ['system', 'dark'] as const) {
    first.on(() => setTheme(theme)(first))
    await pass(5 * SECOND)
    await until(next.on(() => next.app.resyncSession()))
  }
  await pass(2 * MINUTE)
  expect([user.me.settings, next.app.useSettingsStore.getState()]).toMatchObject([{ theme: 'dark' }, { theme: 'dark' }])
  next.kill()
  await stop()
})

const ludoOf = (phone: Pick<Phone, 'on'>) =>
  phone.on(async () => ({ ...(await import('#/games/ludo/ludoLoadout')), ...(await import('#/games/ludo/ludoPawnSets')) }))

test.each(['a restricted account on a new phone', 'a guest whose settings the server refuses'])(
  '%s causes no endless requests',
  async (who) => {
    const { server, phones, pass, until, stop } = await startTown()
    const { standIn } = server
    let { user } = phones[1]!
    phones[1]!.kill()
    const isGuest = who.startsWith('a guest')
    if (isGuest) {
      user = standIn.world.addUser({ name: 'Guest', email: 'g@example.com', me: { consents: { terms: '1.0' } } })
      standIn.trouble({ on: 'PATCH /me/settings', saying: 'notify', status: 422, times: 99999 })
    } else {
      sanction(standIn, user, { scope: 'all', reason: 'spam' }, null)
    }
    const phone = await until(openPhone(server, user, isGuest ? new Map() : undefined, isGuest))
    if (isGuest) phone.on(() => phone.app.useNotificationsStore.getState().setChannel('promos', false))
    await until(phone.join())
    await pass(MINUTE)
    standIn.calls.length = 0
    await pass(MINUTE)
    const count = standIn.calls.length
    phone.kill()
    await stop()
    expect(count).toBeLessThan(20)
  },
)

test('the photos’ order follows the other phone after an order whose response was lost', async () => {
  const { server, phones, pass, until, stop } = await startTown()
  const [a, , b] = phones as [Phone, Phone, Phone]
  const me = a.user.me as { photos: { id: number; url: string; is_avatar: boolean }[] }
  const third = me.photos.pop()!
  const read = async () => {
    for (const phone of [a, b]) await until(phone.on(() => phone.app.resyncSession()))
    await pass(5 * SECOND)
  }
  await read()
  a.loseReply(9)
  a.on(() => a.app.useProfileStore.getState().movePhoto(1, 0))
  await pass(SECOND)
  a.setOnLine(false)
  a.loseReply(0)
  a.on(() => a.app.useProfileStore.getState().setPhotoAt(1, null, true))
  a.setOnLine(true)
  await pass(MINUTE)
  me.photos.push(third, { ...third, id: 9999, url: third.url.replace('p2', 'p5') })
  await read()
  server.standIn.calls.length = 0
  b.on(() => b.app.useProfileStore.getState().movePhoto(2, 0))
  await pass(MINUTE)
  for (let k = 0; k < 3; k++) await read()
  const faces = server.standIn.calls.filter(({ path }) => path.endsWith('/avatar')).length
  const all = [valuesShown(a).photos, valuesShown(b).photos, valuesHeld(a.user, server.standIn.world).photos]
  await stop()
  expect([faces, ...all]).toEqual([1, ...Array(3).fill(['p5', 'p1', 'p2'])])
})

test('a place that was hidden on the other phone stays hidden, even if the cities arrive late', async () => {
  const { server, phones, pass, until, stop } = await startTown()
  const [a, , b] = phones as [Phone, Phone, Phone]
  const { user } = a
  a.on(() => a.app.useProfileStore.getState().setPlace({ mode: 'manual', cityId: 'tehran' }))
  await pass(5 * SECOND)
  const stored = a.kill()
  stored.delete('kv.bootstrap')
  await until(b.on(() => b.app.resyncSession()))
  await pass(5 * SECOND)
  b.on(() => b.app.useProfileStore.getState().setPlace({ mode: 'off', cityId: 'tehran' }))
  await pass(5 * SECOND)
  expect(user.me.place).toEqual({ mode: 'off' })
  server.standIn.trouble({ on: 'GET /app/bootstrap', status: 503, times: 2 })
  const next = await until(openPhone(server, user, stored))
  await pass(MINUTE)
  next.kill()
  await stop()
  expect(user.me.place).toEqual({ mode: 'off' })
})

test('one damaged field of the profile’s entry doesn’t bring back old texts', async () => {
  const { server, phones, pass, until, stop } = await startTown()
  const [a, , b] = phones as [Phone, Phone, Phone]
  const { user } = a
  a.on(() => a.app.useProfileStore.getState().setBio('Hello'))
  await pass(5 * SECOND)
  const stored = a.kill()
  const entry = JSON.parse(stored.get('kv.profile')!)
  entry.state.verify = 5
  stored.set('kv.profile', JSON.stringify(entry))
  b.on(() => b.app.useProfileStore.getState().setBio('New'))
  await pass(5 * SECOND)
  const next = await until(openPhone(server, user, stored))
  await pass(MINUTE)
  next.kill()
  await stop()
  expect(user.me.bio).toBe('New')
})

test('ludo pawns that were chosen offline survive a restart', async () => {
  const { phones, pass, until, stop } = await startTown()
  const a = phones[1]!
  const { wearLudoItem, LUDO_PAWN_LIST } = await until(ludoOf(a))
  const [, one, other] = LUDO_PAWN_LIST.map(({ id }) => id)
  a.on(() => wearLudoItem('pawns', one!))
  await pass(5 * SECOND)
  a.setOnLine(false)
  a.on(() => wearLudoItem('pawns', other!))
  await pass(5 * SECOND)
  const next = await until(a.restart())
  await pass(MINUTE)
  next.kill()
  await stop()
  expect(a.user.me.settings).toMatchObject({ games: { ludoPawns: other } })
})

test('a wish that was added on the other phone stays when an earlier one arrives late', async () => {
  const { phones, pass, until, ask, stop } = await startTown()
  const [a, , b] = phones as [Phone, Phone, Phone]
  await until(a.on(() => a.app.loadMyWishes()))
  a.setOnLine(false)
  void a.on(() => a.app.saveWishes(['tea']))
  await pass(MINUTE)
  await until(b.on(() => b.app.loadMyWishes()))
  await until(b.on(() => b.app.saveWishes(['rose'])))
  a.setOnLine(true)
  await pass(MINUTE)
  const { wishes } = (await until(ask(a.user, 'GET /me/gifts/wishes'))) as { wishes: string[] }
  await stop()
  expect(wishes.sort()).toEqual(['rose', 'tea'])
})

test('ludo pawns that were chosen offline are sent at the next start, not when ludo is opened', async () => {
  const { server, phones, pass, until, stop } = await startTown()
  const a = phones[1]!
  const { wearLudoItem, LUDO_PAWN_LIST } = await until(ludoOf(a))
  const chosen = LUDO_PAWN_LIST[2]!.id
  a.setOnLine(false)
  a.on(() => wearLudoItem('pawns', chosen))
  await pass(5 * SECOND)
  // A start that loads only what the app itself loads.
  const phone = startPhone(a.kill())
  const start = async () => {
    const { buildSettings } = await import('#/core/build/buildSettings')
    Object.assign(buildSettings, { apiRoot: `${server.origin}/v1`, realtimeOrigin: server.origin })
    const { keepSessionInSync, syncSession } = await import('#/app/session/sessionSync')
    keepSessionInSync()
    await syncSession()
  }
  await until(phone.on(start))
  await pass(MINUTE)
  phone.kill()
  await stop()
  expect(a.user.me.settings).toMatchObject({ games: { ludoPawns: chosen } })
})

test('a request that arrives late undoes nothing after two timeouts within a minute', async () => {
  const { phones, pass, stop } = await startTown()
  const a = phones[1]!
  const choose = (theme: 'dark' | 'system' | 'light') => a.on(() => a.app.useSettingsStore.getState().setTheme(theme))
  a.delay([MINUTE, 0])
  choose('dark')
  await pass(58 * SECOND)
  a.delay([MINUTE, 0])
  choose('system')
  await pass(21 * SECOND)
  a.delay()
  choose('light')
  await pass(20 * SECOND)
  await pass(3 * MINUTE)
  await stop()
  expect(a.user.me.settings).toMatchObject({ theme: 'light' })
})

test('readings without a change are no news, even if the server remembers a hidden city', async () => {
  const { phones, pass, until, stop } = await startTown()
  const a = phones[1]!
  a.user.me.place = { mode: 'off', city_id: 1 }
  await until(a.on(() => a.app.resyncSession()))
  await pass(5 * SECOND)
  let news = 0
  a.on(() => a.app.placeValue.onChange(() => news++))
  for (let k = 0; k < 3; k++) await until(a.on(() => a.app.resyncSession()))
  await pass(5 * SECOND)
  await stop()
  expect(news).toBe(0)
})

test.each<[string, string, Act]>([
  ['wishes', 'PUT /me/gifts/wishes', ({ app }) => void app.saveWishes(['tea'])],
  ['interests', 'PATCH /me/profile', togglesInterest('film')],
])('while the server takes no %s, the phone repeats them with increasing pauses', async (_, on, act) => {
  const { server, phones, pass, stop } = await startTown()
  const [phone] = phones as [Phone]
  server.standIn.trouble({ on, status: 503, times: 99999 })
  phone.on(() => act(phone))
  await pass(MINUTE)
  const attempts = server.standIn.calls.filter(({ method, path }) => `${method} ${path}` === on).length
  await stop()
  expect(attempts).toBeGreaterThan(1)
  expect(attempts).toBeLessThan(15)
})
