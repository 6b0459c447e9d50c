/*
 * Checks how loading the account gets along with other things that happen meanwhile: changes made
 * during the loading survive it, a slow upload doesn't delay it, and an older response doesn't
 * replace a newer one. Each test stops a request with `hold`, waits for `reached`, acts, and then
 * lets the request go, so the order doesn't depend on timing. `./sessionSync` is imported without
 * a binding, just for what loading it sets up.
 */
import { expect, test, vi } from 'vitest'
import { useCountsStore } from '#/account/countsStore'
import { watchCounts } from '#/account/ownCounts'
import { usePrivacyStore } from '#/account/privacyStore'
import { useProfileStore } from '#/account/profileStore'
import { profileValues } from '#/account/profileValues'
import { useQuickStartStore } from '#/account/quickStartStore'
import { changeUsername } from '#/account/usernameApi'
import { submitVerification } from '#/account/verification'
import { useAccountStore } from '#/core/access/accountStore'
import { apiRequest } from '#/core/net/request/apiClient'
import { refreshMe } from '#/core/session/resync'
import { useSessionStore } from '#/core/session/sessionStore'
import { pollTelegram } from '#/core/signIn/telegramLink'
import { pause, SECOND } from '#/lib/time'
import { useFollowStore } from '#/people/followStore'
import { requestChannelCode, verifyChannelCode } from '#/profile/settings/account/channelApi'
import { sendNoticeReply } from '#/safety/standing/notices'
import { addNotice, addSanction } from '../../../dev/server/routes/standing'
import { standInForTests } from '../../../dev/server/standInForTests'
import type { User } from '../../../dev/server/world'
import './sessionSync'

const server = standInForTests()
// The app starts this as one of its `WATCHERS`. Here it's started by hand, for the row about a
// follow.
watchCounts()
/**
 * The function is kept, not its result, so each `session()` reads the current state.
 */
const session = useSessionStore.getState
const callsTo = (path: string) => server.standIn.calls.filter((call) => call.path === path)
const notices = () => useAccountStore.getState().notices
const address = { channel: 'email', value: 'new@example.com' } as const

// Each row has a title, a change that is made while the response is held, and a check that runs
// after the response has arrived.
test.each([
  [
    'a name',
    async () => {
      expect(await changeUsername('sara_new')).toEqual({ ok: true })
      session().setUsername('sara_new')
    },
    () => expect(session().username).toBe('sara_new'),
  ],
  [
    'an address',
    async () => {
      await requestChannelCode(address)
      expect(await verifyChannelCode(address, '12345')).toMatchObject({ ok: true })
      session().setIdentity(address)
    },
    () => expect(session().identity).toEqual(address),
  ],
  [
    'a reply to a warning',
    () => sendNoticeReply(notices()[0]!.id, 'That was somebody else.'),
    () => expect(notices()).toMatchObject([{ appeal: { status: 'open' } }]),
  ],
  [
    'a restriction',
    async (user: User) => {
      // The restriction is created on the server only. The phone learns of it from the refusal
      // below, whose body carries the same id.
      const { id } = addSanction(server.standIn, user, { scope: 'post', reason: 'spam' }, null)
      const body = { error: 'sanctioned', sanction_id: id, scope: 'post' }
      server.standIn.trouble({ on: 'POST /posts', status: 403, body })
      // The request is meant to be refused, so its rejection is ignored. What counts is what the
      // refusal leaves in the store.
      await apiRequest('/posts', { method: 'POST', changes: [] }).catch(() => {})
    },
    () => expect(useAccountStore.getState().sanctions).toMatchObject([{ scope: 'post' }]),
  ],
  [
    'one of the first steps',
    async () => {
      // Giving a name is one of the first steps, so sending it has to show up in `paid`.
      useProfileStore.getState().setName('Sara')
      await profileValues.send()
    },
    () => expect(useQuickStartStore.getState().paid).toEqual(['name']),
  ],
  [
    'a follow',
    () => useFollowStore.getState().follow(server.standIn.world.addUser().id),
    () => expect(useCountsStore.getState().counts).toMatchObject({ following: 1 }),
  ],
])('%s that was sent while the account was loading stays', async (_, change, expectChanged) => {
  const user = server.standIn.world.addUser({ email: 'old@example.com' })
  await server.signIn(user)
  // Only the row about a warning needs this notice. The first `refreshMe` loads it, so that
  // `notices()[0]` exists when the reply is sent.
  addNotice(server.standIn, user, { kind: 'warning' })
  await refreshMe()
  const letGo = server.standIn.hold('GET /me')
  const read = refreshMe()
  // Without this wait, the change might come before the request, and the row would prove nothing.
  await letGo.reached
  await change(user)
  letGo()
  await read
  expectChanged()
})

test('reading the account doesn’t wait for selfies on their way, and isn’t repeated after each question whether a messenger is linked', async () => {
  await server.signIn(server.standIn.world.addUser({ me: { photos: [{ id: 1, url: '/v1/files/1' }] } }))
  const letSelfiesGo = server.standIn.hold('POST /me/verification')
  // Not awaited until the end, so the upload is under way during the whole reading.
  const selfies = submitVerification(['AAAA', 'BBBB', 'CCCC'].map((shot) => `data:image/webp;base64,${shot}`))
  await letSelfiesGo.reached
  const letGo = server.standIn.hold('GET /me')
  const reading = apiRequest('/me', { reads: ['account'] })
  await letGo.reached
  // "pending" means that the messenger isn't linked yet, so this answer gives no reason to read
  // the account again.
  server.standIn.trouble({ on: 'POST /auth/telegram/poll', status: 200, body: { status: 'pending' } })
  const stop = new AbortController()
  const link = pollTelegram('n', Date.now() + SECOND, stop.signal)
  await vi.waitFor(() => expect(callsTo('/auth/telegram/poll')).toHaveLength(1))
  // Leaves time for the answer to be handled, so that a second reading caused by it would be
  // counted below.
  await pause(50)
  // Measured from the release on, because the time during which the test holds the response says
  // nothing about the app.
  const answeredAt = performance.now()
  letGo()
  await reading
  expect(performance.now() - answeredAt).toBeLessThan(SECOND)
  expect(callsTo('/me')).toHaveLength(1)
  // Ends the polling and releases the upload, so that neither runs on into the next test.
  stop.abort()
  letSelfiesGo()
  await Promise.all([selfies, link])
})

test('a response about the account that a newer one has overtaken changes nothing', async () => {
  const user = server.standIn.world.addUser()
  await server.signIn(user)
  await refreshMe()
  // Only the first request is held. The second `refreshMe` completes while `late` is still
  // waiting, and so overtakes it.
  const letGo = server.standIn.hold('GET /me')
  const late = refreshMe()
  await letGo.reached
  // On another phone.
  user.me.bio = 'Hello'
  user.me.settings = { privacy: { ageHidden: true } }
  await refreshMe()
  letGo()
  await late
  // The two sides name the setting in opposite ways: `ageHidden: true` on the server is `showAge:
  // false` on the phone.
  expect([useProfileStore.getState().bio, usePrivacyStore.getState().showAge]).toEqual(['Hello', false])
})
