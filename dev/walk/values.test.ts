import { expect, test } from 'vitest'
import { SECOND } from '#/lib/time'
import { DAMAGES } from '../damages'
import { giveWholeApps } from '../wholeApp'
import { openPhone } from './phone'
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
  const [first, , second] = phones as [(typeof phones)[0], (typeof phones)[0], (typeof phones)[0]]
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
