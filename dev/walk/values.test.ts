import { expect, test } from 'vitest'
import { MINUTE, SECOND } from '#/lib/time'
import { DAMAGES } from '../damages'
import type { Trouble } from '../server/standIn'
import { giveWholeApps } from '../wholeApp'
import { openPhone, type Phone } from './phone'
import { startTown } from './town'
import { valuesHeld } from './values'

giveWholeApps()

const WAYS: Record<string, (entry: string) => string> = {
  ...DAMAGES,
  lost: () => '',
  'of another version': (entry: string) => JSON.stringify({ ...JSON.parse(entry), version: 99 }),
}

test.each([
  ['kv.shared', 'lost'],
  ['kv.shared', 'cut off'],
  ['kv.privacy', 'with nothing in any field'],
  ['kv.privacy', 'of another version'],
  ['kv.profile', 'with nothing in any field'],
  ['kv.profile', 'lost'],
])('a phone on which %s is %s takes over the account’s values, and overwrites none', async (entry, way) => {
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
