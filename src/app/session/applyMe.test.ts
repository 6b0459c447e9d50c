import { expect, test, vi } from 'vitest'
import { useProfileStore } from '#/account/profileStore'
import { SIGNED_OUT, useSessionStore } from '#/core/session/sessionStore'
import type { SignInIdentity } from '#/core/signIn/identity'
import { applyProfile } from './applyMe'
import { parseMe } from './parseMe'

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
  useSessionStore.setState({ ...SIGNED_OUT, userId: '7', ...before })
  const identity = { email: addresses.email?.value, phone: addresses.phone?.value }
  applyProfile(parseMe({ user: { id: 7, username: 'sara_r', identity } }))
  expect(useSessionStore.getState()).toMatchObject(after)
})

test('a name that the moderators have removed is gone on its owner’s phone, too', async () => {
  useProfileStore.setState({ name: 'Sara' })
  await applyProfile(parseMe({ user: { id: 7, name: null } }))
  expect(useProfileStore.getState().name).toBe('')
})

test.each([
  ['stays finished while the server doesn’t have the consent yet', '1.0', null, true],
  ['stays finished if the terms were accepted on another phone', '0.9', '1.0', true],
  ['stays finished if a newer app on another phone has newer terms', '0.9', '1.10', true],
  ['opens again for new terms', '0.9', '0.9', false],
])('a finished setup %s', (_, version, terms, done) => {
  useProfileStore.setState({ done: true, consent: { version, at: 1 } })
  applyProfile(parseMe({ user: { id: 7, consents: { terms } } }))
  expect(useProfileStore.getState().done).toBe(done)
})

test('an older app doesn’t replace the acceptance of newer terms', async () => {
  vi.resetModules()
  const { useProfileStore } = await import('#/account/profileStore')
  useProfileStore.setState({ consent: { version: '1.0', at: 1 } })
  await (await import('./applyMe')).applyProfile(parseMe({ user: { id: 7, consents: { terms: '2.0' } } }))
  const { consentValues } = await import('#/account/profileValues')
  expect(consentValues.pending()).toEqual({})
})
