import { beforeEach, expect, test } from 'vitest'
import { useSessionStore } from '#/core/session/sessionStore'
import { ACCESS_OPEN, parseAccess, useAccessStore } from './accessStore'
import { flavorHome, getFlavor, routeAllowed } from './flavor'

beforeEach(() => useAccessStore.setState({ phone: null, person: null, personId: null }))

test('an account’s access preferences apply only to that account', () => {
  expect(getFlavor()).toEqual({ around: true, social: true, chat: 'open' })
  const { setPhone, setPerson } = useAccessStore.getState()
  setPhone({ ...ACCESS_OPEN, chat: 'friends' })
  setPerson('7', { ...ACCESS_OPEN, around: 'off' })
  useSessionStore.setState({ userId: '8' })
  expect(getFlavor()).toEqual({ around: true, social: true, chat: 'friends' })
  useSessionStore.setState({ userId: '7' })
  expect(flavorHome(getFlavor())).toBe('/game')
})

test.each([
  [null, null],
  ['off', null],
  [
    { around: 'off', chat: 'closed' },
    { around: 'off', social: 'on', chat: 'open' },
  ],
  [
    { social: 'off', chat: 'friends' },
    { around: 'on', social: 'off', chat: 'friends' },
  ],
])('access %j is read as %j', (value, prefs) => expect(parseAccess(value)).toEqual(prefs))

const all = ['/', '/boost/today', '/explore', '/post/12', '/me/posts', '/sound/3', '/radar/x', '/postbox', '/me', '/game']
test.each([
  [{ around: true, social: true }, ['/radar/x']],
  [{ around: false, social: true }, ['/', '/boost/today', '/radar/x']],
  [{ around: true, social: false }, ['/explore', '/post/12', '/me/posts', '/sound/3', '/radar/x']],
])('%j refuses %j', (flavor, refused) => expect(all.filter((path) => !routeAllowed(path, flavor))).toEqual(refused))
