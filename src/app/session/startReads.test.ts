import { afterAll, beforeAll, expect, test } from 'vitest'
import { openMatch } from '../../../dev/server/matches/matches'
import { chatBetween, sendMessage } from '../../../dev/server/routes/chats'
import { actorOf, notifyUser } from '../../../dev/server/routes/notifications'
import { startStandIn } from '../../../dev/server/standIn'
import type { User } from '../../../dev/server/world'
import { giveWholeApps, openWholeApp } from '../../../dev/wholeApp'

giveWholeApps()

let server: Awaited<ReturnType<typeof startStandIn>>
let sara: User
/** The storage of Sara's phone, on which she is signed in. */
let stored: Map<string, string>

beforeAll(async () => {
  server = await startStandIn()
  sara = server.standIn.world.addUser({ name: 'Sara', email: 'sara@example.com' })
  const phone = await openWholeApp(server.origin)
  await phone.runOnPhone(async () => {
    const { requestOtp, verifyOtp } = await import('#/core/signIn/signInApi')
    const identity = { channel: 'email', value: 'sara@example.com' } as const
    await requestOtp(identity)
    await verifyOtp(identity, '12345')
  })
  stored = phone.kill()
})
afterAll(() => server.stop())

test('a guest whom the server refuses still gets ads', async () => {
  server.standIn.calls.length = 0
  server.standIn.trouble({ on: 'POST /auth/guest', status: 422, body: { error: 'guest_limit' } })
  const phone = await openWholeApp(server.origin, new Map([['kv.session', '{"state":{"guestAt":1}}']]))
  await expect.poll(() => readsOf('/ads/config')).toBe(1)
  phone.kill()
})

/** Somebody new writes to Sara, likes her and begins a match with her. */
function contactSara(text: string) {
  const { standIn } = server
  const reza = standIn.world.addUser({ name: 'Reza' })
  sendMessage(standIn, chatBetween(standIn.world, sara, reza), reza, { text })
  notifyUser(standIn, sara, 'people.like', { actor: actorOf(reza) })
  return { reza: reza.id, match: String(openMatch(standIn, 'chess', [sara, reza]).id) }
}

/** Lists that events keep up to date. */
const LISTS = ['/conversations', '/games/active', '/games/me', '/games/rooms', '/games/invites', '/me/notifications']
const readsOf = (list: string) => server.standIn.calls.filter(({ method, path }) => method === 'GET' && path === list).length

/** When that happens, and how often each list is read. The archived conversations are a list of their own. */
const MOMENTS: Record<string, { reads: number; start: (contact: () => void) => ReturnType<typeof openWholeApp> }> = {
  'before the account was read': {
    reads: 1,
    start: async (contact) => {
      // The request for the account is held until letGo() is called. The opening is kept as a
      // promise and not awaited yet, because it may itself depend on the answer that is still
      // held.
      const letGo = server.standIn.hold('GET /me')
      const opening = openWholeApp(server.origin, new Map(stored))
      await letGo.reached
      // The events arrive before the account, so that no list has to wait for them.
      await expect.poll(() => server.standIn.realtime.isListening(sara, `private-user.${sara.id}`)).toBe(true)
      contact()
      letGo()
      return opening
    },
  },
  'before an overloaded server refuses the lists': {
    reads: 2,
    start: async (contact) => {
      contact()
      // `/conversations` is refused twice because a start reads it twice, once for the archived
      // conversations. So the first read of each list fails, and the two reads of `/games/active`
      // are the refused one and its repetition.
      for (const list of LISTS) server.standIn.trouble({ on: `GET ${list}`, status: 503, times: list === '/conversations' ? 2 : 1 })
      return openWholeApp(server.origin, new Map(stored))
    },
  },
  'before a connection that takes long': {
    reads: 2,
    start: async (contact) => {
      server.standIn.realtime.down = true
      const phone = await openWholeApp(server.origin, new Map(stored))
      // The news may begin only once every list has been read, or a first read could already
      // contain it. With realtime down, no event brings it either, so the lists have to be read a
      // second time after the connection, which makes `reads` 2.
      await expect.poll(() => LISTS.map(readsOf)).toEqual([2, 1, 1, 1, 1, 1])
      contact()
      server.standIn.realtime.down = false
      return phone
    },
  },
}

test.each(Object.entries(MOMENTS))(
  'messages, matches and notifications that come during the start, %s, show',
  async (moment, { reads, start }) => {
    server.standIn.calls.length = 0
    // Filled in when `start` calls back. The function that compares the stores reads it later, so
    // it sees the ids of the new match and of its sender.
    let news: ReturnType<typeof contactSara> | undefined
    const phone = await start(() => {
      news = contactSara(moment)
    })
    const shown = await phone.runOnPhone(async () => {
      const { useMessages } = await import('#/messages/store/messagesStore')
      const { gamesState } = await import('#/games/platform/hub/hubStore')
      const { allItems, useNotificationsStore } = await import('#/notifications/notificationsStore')
      const { notifActor } = await import('#/notifications/notificationItem')
      // Returns a function, so that the modules are imported once and each poll only reads the
      // stores again.
      return () => ({
        message: useMessages.getState().threads[0]?.last?.text,
        match: gamesState().active?.some(({ id }) => id === news?.match),
        notification: allItems(useNotificationsStore.getState()).some(
          (item) => item.type === 'people.like' && notifActor(item)?.id === news?.reza,
        ),
      })
    })
    // The moment's name is also the text of the message, so a message from an earlier case can't
    // pass for this one. The reads are counted only after this wait, when the news has arrived.
    await expect.poll(() => phone.runOnPhone(shown)).toMatchObject({ message: moment, match: true, notification: true })
    expect(readsOf('/games/active')).toBe(reads)
    phone.kill()
  },
)
