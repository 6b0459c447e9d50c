/*
 * Checks the store's actions through its state: what is remembered of an account, and which fields
 * a later call may overwrite. Both tests share one store.
 */
import { beforeEach, expect, test } from 'vitest'
import { namesOf, SIGNED_OUT, useSessionStore } from './sessionStore'

const session = () => useSessionStore.getState()
// `setState` merges, and `SIGNED_OUT` has no `byNumber`, so that field isn't reset between tests.
beforeEach(() => useSessionStore.setState(SIGNED_OUT))

test.each([
  ['a user’s account keeps its name', null, 'Sara'],
  ['a guest’s account replaces the earlier one', 1, ''],
])('the device remembers an account with its new address: %s', (_, guestAt, name) => {
  const phone = { channel: 'phone', value: '989123456789' } as const
  useSessionStore.setState({ guestAt, known: { name: 'Sara', photo: null, masked: 'x', identity: null } })
  session().setIdentity(phone)
  expect(session()).toMatchObject({ guestAt: null, known: { name, photo: null, masked: '+98 912•••6789', identity: phone } })
  // Drafts from before the first account are stored under the guest's name.
  expect(namesOf()).toEqual(guestAt ? ['guest 1'] : [])
})

test('entering as a guest or a late id doesn’t replace known data', () => {
  session().enterAsGuest('guest7', '7')
  const { guestAt } = session()
  session().enterAsGuest('guest8', '8')
  session().adoptId('9')
  expect(session()).toMatchObject({ userId: '7', username: 'guest7', guestAt })
  // Unlike the calls above, which keep a name or id that is already set, `signIn` overwrites the
  // name and ends the guest state even for the same id.
  session().signIn('7', null, null, 'sara')
  expect(session()).toMatchObject({ username: 'sara', guestAt: null })
})
