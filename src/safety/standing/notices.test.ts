import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { type AccountNotice, type Sanction, useAccountStore } from '#/core/access/accountStore'
import { startStandIn } from '../../../dev/server/standIn'
import { ackNotice, canReplyToNotice, sendAppeal } from './notices'

let server: Awaited<ReturnType<typeof startStandIn>>
beforeAll(async () => {
  server = await startStandIn()
  await server.signIn()
})
afterAll(() => server.stop())

const sanction: Sanction = { id: 5, scope: 'post', reason: 'spam', startsAt: 0, endsAt: null }
const warning: AccountNotice = { id: -1, kind: 'warning', createdAt: 1 }
beforeEach(() => useAccountStore.getState().hydrate({ sanctions: [sanction], notices: [warning] }))
const appeal = () => useAccountStore.getState().sanctions[0]?.appeal

test('an appeal counts as sent only once the server has responded', async () => {
  server.standIn.trouble({ on: 'POST /me/appeals', status: 503, times: 3 })
  const failing = sendAppeal(5, ' It was not me. ')
  expect(appeal()).toBeUndefined()
  expect(await failing).toEqual({ ok: false, why: 'busy' })
  expect(appeal()).toBeUndefined()
  expect(await sendAppeal(5, 'It was not me.')).toEqual({ ok: true })
  expect(appeal()).toMatchObject({ sanctionId: 5, status: 'open' })
  expect(appeal()?.id).toBeGreaterThan(0)
})

test('acknowledging a notice that was made on this phone sends no request', () => {
  server.standIn.calls.length = 0
  ackNotice(-1)
  expect(useAccountStore.getState().notices[0]?.ackedAt).toBeTruthy()
  expect(server.standIn.calls).toEqual([])
})

test('a notice that was acknowledged offline stays so when the server’s list arrives', () => {
  ackNotice(-1)
  useAccountStore.getState().hydrate({ notices: [warning] })
  expect(useAccountStore.getState().notices[0]?.ackedAt).toBeTruthy()
})

test('the user can reply only to an active warning without a reply', () => {
  const open = [warning, { ...warning, kind: 'sanction' }, { ...warning, clearedAt: 3 }, { ...warning, appeal: appeal() ?? ({} as never) }]
  expect(open.map(canReplyToNotice)).toEqual([true, false, false, false])
})
