import { expect, test } from 'vitest'
import { useCountsStore } from '#/account/countsStore'
import { watchCounts } from '#/account/ownCounts'
import { profileValues } from '#/account/profileValues'
import { useQuickStartStore } from '#/account/quickStartStore'
import { changeUsername } from '#/account/usernameApi'
import { useAccountStore } from '#/core/access/accountStore'
import { refreshMe } from '#/core/session/resync'
import { useSessionStore } from '#/core/session/sessionStore'
import { useFollowStore } from '#/people/followStore'
import { useProfileStore } from '#/people/profileStore'
import { requestChannelCode, verifyChannelCode } from '#/profile/settings/account/channelApi'
import { sendNoticeReply } from '#/safety/standing/notices'
import { addNotice } from '../../../dev/server/routes/standing'
import { standInForTests } from '../../../dev/server/standInForTests'
import './sessionSync'

const server = standInForTests()
watchCounts()
const session = useSessionStore.getState
const notices = () => useAccountStore.getState().notices
const address = { channel: 'email', value: 'new@example.com' } as const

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
    'one of the first steps',
    async () => {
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
  addNotice(server.standIn, user, { kind: 'warning' })
  await refreshMe()
  const letGo = server.standIn.hold('GET /me')
  const read = refreshMe()
  await letGo.reached
  await change()
  letGo()
  await read
  expectChanged()
})
