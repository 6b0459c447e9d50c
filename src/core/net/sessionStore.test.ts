import { beforeEach, expect, test } from 'vitest'
import { SIGNED_OUT, useSessionStore } from './sessionStore'

const session = () => useSessionStore.getState()
beforeEach(() => useSessionStore.setState(SIGNED_OUT))

test('a new address shows in the account that the device remembers', () => {
  const phone = { channel: 'phone', value: '989123456789' } as const
  session().setIdentity(phone)
  expect(session().known).toBeNull()
  session().remember({ name: 'Sara', photo: null, masked: 'x', identity: null })
  session().setIdentity(phone)
  expect(session().known).toEqual({ name: 'Sara', photo: null, masked: '+98 912•••6789', identity: phone })
})

test('entering as a guest or a late id doesn’t replace known data', () => {
  session().enterAsGuest('guest7', '7')
  const { guestAt } = session()
  session().enterAsGuest('guest8', '8')
  session().adoptId('9')
  expect(session()).toMatchObject({ userId: '7', username: 'guest7', guestAt })
  session().signIn('7', null, null, 'sara')
  expect(session()).toMatchObject({ username: 'sara', guestAt: null })
})
