import { beforeEach, expect, test } from 'vitest'
import { notify } from '../../dev/server/routes/notifications'
import { standInForTests } from '../../dev/server/standInForTests'
import { deleteNotifications, refreshNotifications, seeNotifications } from './notificationsApi'
import { useNotificationsStore } from './notificationsStore'

const server = standInForTests()
const store = () => useNotificationsStore.getState()
const shown = () => store().feed.map(({ id, seen }) => `${id}${seen ? ' seen' : ''}`)

let ids: string[]
beforeEach(async () => {
  const user = await server.signIn()
  for (let k = 0; k < 3; k++) notify(server.standIn, user, 'wheel.ready', {})
  await refreshNotifications()
  ids = store().feed.map(({ id }) => id)
  expect(ids).toHaveLength(3)
})

/** As a swipe does. */
function remove(id: string): Promise<void> {
  store().remove([id])
  return deleteNotifications([id])
}

test('what is taken away while the list is read doesn’t come back', async () => {
  const letGo = server.standIn.hold('GET /me/notifications')
  const reading = refreshNotifications()
  await letGo.reached
  await remove(ids[0]!)
  letGo()
  await reading
  expect([shown(), store().unread]).toEqual([ids.slice(1), 2])
})

test('what the server hasn’t heard of yet holds over its list', async () => {
  server.standIn.trouble({ on: 'DELETE /me/notifications/:id', status: 503, times: 99 })
  server.standIn.trouble({ on: 'POST /me/notifications/seen', status: 503, times: 99 })
  await remove(ids[0]!)
  seeNotifications([ids[1]!])
  await refreshNotifications()
  expect([shown(), store().unread]).toEqual([[`${ids[1]} seen`, ids[2]], 1])
})

test.each([null, {}, { data: null }, '<html>'])('the answer %j is no empty list', async (body) => {
  useNotificationsStore.setState(useNotificationsStore.getInitialState(), true)
  server.standIn.trouble({ on: 'GET /me/notifications', status: 200, body })
  await refreshNotifications()
  expect([store().state, store().unread]).toEqual(['error', null])
})
