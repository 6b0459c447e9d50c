/*
 * Checks how a profile reply changes the stored session, above all which address ends up as
 * `identity` and which as `recovery`. Each row gives the state before, the addresses in the reply
 * and the fields expected after.
 */
import { expect, test } from 'vitest'
import type { SignInIdentity } from '#/core/net/identity'
import { SIGNED_OUT, useSessionStore } from '#/core/net/sessionStore'
import { applyProfile } from './applyMe'
import { readMe } from './meReply'

const email: SignInIdentity = { channel: 'email', value: 'sara@example.com' }
const phone: SignInIdentity = { channel: 'phone', value: '989123456789' }
const old: SignInIdentity = { channel: 'email', value: 'old@example.com' }

test.each([
  ['a guest whose email was accepted on another phone is a member', { guestAt: 1 }, { email }, { guestAt: null, identity: email }],
  ['a changed email replaces the old one', { identity: old }, { email }, { identity: email, known: { identity: email } }],
  [
    'a recovery email doesn’t replace the number',
    { identity: phone },
    { email, phone },
    { identity: phone, recovery: email, known: { identity: phone } },
  ],
  ['without a former address, the email counts', {}, { email, phone }, { identity: email, recovery: null }],
  ['a username that was changed elsewhere arrives', { username: 'sara' }, {}, { username: 'sara_r' }],
])('%s', (_, before, addresses: { email?: SignInIdentity; phone?: SignInIdentity }, after) => {
  // The row's own state is spread last, over a signed-out session with user 7, so nothing carries
  // over from the row before.
  useSessionStore.setState({ ...SIGNED_OUT, userId: '7', ...before })
  // An address that the row leaves out becomes `undefined`; the username row sends neither.
  const identity = { email: addresses.email?.value, phone: addresses.phone?.value }
  applyProfile(readMe({ user: { id: 7, username: 'sara_r', identity } }))
  // Compares only the fields that the row names, so other changes to the session go unnoticed
  // here.
  expect(useSessionStore.getState()).toMatchObject(after)
})
