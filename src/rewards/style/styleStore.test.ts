import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { setLocale } from '#/core/i18n/locale'
import { storeTokens } from '#/core/session/tokens'
import { useLedgerStore } from '#/rewards/wallet/ledgerStore'
import { useWalletStore } from '#/rewards/walletStore'
import { currentAlert } from '#/ui/kit/notices/alertStore'
import { startStandIn } from '../../../dev/server/standIn'
import type { User } from '../../../dev/server/world'
import { useStyleStore, wornIn } from './styleStore'

const DAY = 86_400_000

let server: Awaited<ReturnType<typeof startStandIn>>
let user: User
beforeAll(async () => {
  server = await startStandIn()
})
afterAll(() => server.stop())

beforeEach(async () => {
  server.standIn.endTroubles()
  setLocale('en')
  user = await server.signIn({ me: { coins: 1000, diamonds: 0 } })
  useWalletStore.setState({ coins: 1000, diamonds: 0 })
  useLedgerStore.getState().clear()
  useStyleStore.getState().hydrate({}, {})
})

const style = () => useStyleStore.getState()
const amounts = () => useLedgerStore.getState().entries.map(({ amount }) => amount)
const refuseRequest = (on: string) => server.standIn.trouble({ on, status: 409 })

test('a rented item is worn at once and confirmed by the server', async () => {
  expect(style().rent('aura.glow', 'Style · Blue')).toBe(true)
  expect(wornIn(style(), 'aura', Date.now())).toBe('aura.glow')
  expect(useWalletStore.getState().coins).toBe(700)
  expect(useLedgerStore.getState().entries).toMatchObject([{ kind: 'purchase', amount: -300, currency: 'coin', note: 'Style · Blue' }])
  await expect.poll(() => user.me.coins).toBe(700)

  style().wear('aura', null)
  await style().sync()
  expect(style().worn).toEqual({})
  expect(Object.keys(style().grants)).toEqual(['aura.glow'])
})

test('an item that another phone has rented isn’t paid for again', async () => {
  style().rent('aura.glow', '')
  await expect.poll(() => user.me.coins).toBe(700)
  style().hydrate({}, {})
  style().rent('aura.glow', '')
  await expect.poll(amounts).toEqual([300, -300, -300])
  await expect.poll(() => Object.keys(style().grants)).toEqual(['aura.glow'])
  expect(user.me.coins).toBe(700)
})

test('an item taken off while its rental is being processed stays off, here and on the server', async () => {
  const letGo = server.standIn.hold('POST /style/:id/rent')
  style().rent('aura.glow', '')
  await letGo.reached
  style().wear('aura', null)
  letGo()
  await expect.poll(() => user.me.coins).toBe(700)
  await style().sync()
  await style().sync()
  expect(style().worn).toEqual({})
  expect(Object.keys(style().grants)).toEqual(['aura.glow'])
})

test('a renewal extends the rental', async () => {
  await storeTokens(null)
  const end = Date.now() + 2 * DAY
  style().hydrate({ 'aura.glow': end }, {})
  style().rent('aura.glow', '')
  expect(style().grants['aura.glow']).toBe(end + 7 * DAY)
})

test.each([
  ['too expensive', 'aura.nova'],
  ['unknown', 'aura.none'],
])('renting an item that is %s changes nothing', (_, id) => {
  const before = style()
  expect(style().rent(id, '')).toBe(false)
  expect(style()).toBe(before)
  expect(amounts()).toEqual([])
})

test('a refused rental is removed and refunded', async () => {
  refuseRequest('POST /style/:id/rent')
  refuseRequest('GET /me/wallet')
  style().rent('aura.glow', '')
  await expect.poll(amounts).toEqual([300, -300])
  await expect.poll(() => style()).toMatchObject({ grants: {}, worn: {} })
  await expect.poll(() => useWalletStore.getState().coins).toBe(1000)
  expect(currentAlert()?.title).toBe('One of your purchases didn’t go through. You weren’t charged for it.')
})

test('a refused renewal restores the old end date, and the item stays on', async () => {
  style().rent('aura.glow', '')
  await expect.poll(() => user.me.coins).toBe(700)
  await style().sync()
  const { grants } = style()
  refuseRequest('POST /style/:id/rent')
  style().rent('aura.glow', '')
  await expect.poll(() => style().grants).toEqual(grants)
  expect(style().worn.aura).toBe('aura.glow')
})

test('the server’s choice returns if it refuses another one, and null changes nothing', async () => {
  style().rent('aura.glow', '')
  await expect.poll(() => user.me.coins).toBe(700)
  refuseRequest('PATCH /style/worn')
  style().wear('aura', null)
  expect(style().worn).toEqual({})
  await expect.poll(() => style().worn).toEqual({ aura: 'aura.glow' })
  server.standIn.trouble({ on: 'GET /style', status: 200, body: { grants: null, worn: null } })
  await style().sync()
  expect(style().worn).toEqual({ aura: 'aura.glow' })
  expect(Object.keys(style().grants)).toEqual(['aura.glow'])
})

test('an item whose rental has ended isn’t shown, although it is still selected', () => {
  const ended = { grants: { 'name.ember': Date.now() - 1 }, worn: { name: 'name.ember' } }
  expect(wornIn(ended, 'name', Date.now())).toBeNull()
})

test('a rental ends while its page is open', async () => {
  style().hydrate({ 'aura.ember': Date.now() + 500, 'name.mint': Date.now() + 1e6 }, { aura: 'aura.ember', name: 'name.mint' })
  const shown = () => (['aura', 'name'] as const).map((slot) => wornIn(style(), slot, style().now))
  expect(shown()).toEqual(['aura.ember', 'name.mint'])
  await vi.waitFor(() => expect(shown()).toEqual([null, 'name.mint']))
})
