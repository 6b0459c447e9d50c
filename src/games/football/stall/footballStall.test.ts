import { beforeEach, expect, test } from 'vitest'
import { translate } from '#/core/i18n/translate'
import { useWalletStore } from '#/rewards/walletStore'
import { gameSettings } from '../../../../dev/server/matches/matches'
import { holdingsOf } from '../../../../dev/server/routes/session'
import { standInForTests } from '../../../../dev/server/standInForTests'
import type { User } from '../../../../dev/server/world'
import { useFootballStore } from '../footballStore'
import { FOOTBALL_PRICES, type FootballKind } from '../kitCatalogue'
import { chooseSetting, fetchSettings, sendSettings } from '../lobby/settings'
import { absorbFootballOwned, buyFootballItem, footballShelves, wearFootballItem } from './footballGoods'
import { footballPriceOf, loadFootballPrices } from './footballPrices'

const server = standInForTests()
let sara: User
const calls = (path: string) => server.standIn.calls.filter((call) => call.path === path).length
const item = (kind: FootballKind, id: string, prices = FOOTBALL_PRICES) =>
  footballShelves(useFootballStore.getState(), prices, ((key: string) => translate('en', key as never)) as never)
    .find((shelf) => shelf.id === kind)!
    .items.find((other) => other.id === id)!
const setBalance = (coins: number, diamonds = 0) => {
  Object.assign(holdingsOf(sara), { coins, diamonds })
  useWalletStore.setState({ coins, diamonds })
}

beforeEach(async () => {
  sara = server.standIn.world.addUser({ name: 'Sara' })
  await server.signIn(sara)
  useFootballStore.setState(useFootballStore.getInitialState(), true)
})

test('a bought item is equipped, and the exact price is enough', async () => {
  setBalance(799)
  expect(await buyFootballItem('disc', item('disc', 'wood'))).toEqual({ ok: false, why: 'short' })
  expect(calls('/games/cosmetics')).toBe(0)
  setBalance(800)
  expect(await buyFootballItem('disc', item('disc', 'wood'))).toEqual({ ok: true })
  expect(useWalletStore.getState().coins).toBe(0)
  expect(item('disc', 'wood')).toMatchObject({ owned: true, equipped: true, price: 800, currency: 'coin' })
})

test('a lost response doesn’t charge twice', async () => {
  setBalance(0, 500)
  server.standIn.trouble({ on: 'POST /games/cosmetics', drop: 'after' })
  expect(await buyFootballItem('club', item('club', 'madrid'))).toEqual({ ok: true })
  expect(holdingsOf(sara).diamonds).toBe(320)
  expect(useWalletStore.getState().diamonds).toBe(320)
  expect(useFootballStore.getState().owned.club).toEqual(['madrid'])
})

test('a response that only contains balances removes no items', async () => {
  setBalance(5000)
  useFootballStore.getState().setOwned({ ball: ['jade'] })
  server.standIn.trouble({ on: 'POST /games/cosmetics', status: 200, body: { coins: 4000 } })
  expect(await buyFootballItem('ball', item('ball', 'retro'))).toEqual({ ok: true })
  expect(useFootballStore.getState().owned.ball).toEqual(['jade', 'retro'])
})

test('if equipping gets no response, the item stays equipped here, but one that isn’t owned goes back', async () => {
  server.standIn.trouble({ on: 'PUT /games/football/loadout', status: 500 })
  setBalance(5000)
  expect(await buyFootballItem('ball', item('ball', 'retro'))).toEqual({ ok: true })
  expect(item('ball', 'retro')).toMatchObject({ owned: true, equipped: true })
  expect(await wearFootballItem('ball', { id: 'jade' })).toEqual({ ok: false, why: 'failed' })
  expect(await wearFootballItem('ball', { id: 'retro' })).toEqual({ ok: true })
  absorbFootballOwned({ ball: ['jade'], reaction: ['cat'] })
  expect(useFootballStore.getState()).toMatchObject({ kit: { ball: 'retro' }, owned: { ball: ['jade'], club: [] } })
})

test('choices made offline are kept and sent later, unless the item was replaced since', async () => {
  const { world } = server.standIn
  world.dataOf(`cosmetics.${sara.id}.club`, () => ['madrid'])
  server.standIn.trouble({ on: 'PUT /games/football/loadout', status: 503, times: 99 })
  expect(await chooseSetting('formation', 'attack')).toBeNull()
  expect(await chooseSetting('club', 'madrid')).toBeNull()
  expect(await sendSettings()).toBe('2')
  await chooseSetting('minutes', '5')
  expect(await sendSettings()).toBeNull()
  await fetchSettings()
  expect(useFootballStore.getState()).toMatchObject({ formation: 'attack', kit: { club: 'madrid' } })
  server.standIn.endTroubles()
  expect(await wearFootballItem('club', { id: 'kivora' })).toEqual({ ok: true })
  expect(await sendSettings()).toBe('5')
  expect(gameSettings(world, sara, 'football')).toMatchObject({ formation: 'attack', club: 'kivora' })
})

test('a choice made while another item is being equipped is kept and sent', async () => {
  const { world } = server.standIn
  world.dataOf(`cosmetics.${sara.id}.club`, () => ['madrid'])
  const letGo = server.standIn.hold('PUT /games/football/loadout')
  const worn = wearFootballItem('club', { id: 'madrid' })
  await letGo.reached
  server.standIn.trouble({ on: 'PUT /games/football/loadout', status: 503, times: 99 })
  void chooseSetting('club', 'kivora')
  letGo()
  expect(await worn).toEqual({ ok: true })
  expect(useFootballStore.getState().kit.club).toBe('kivora')
  server.standIn.endTroubles()
  await sendSettings()
  expect(gameSettings(world, sara, 'football')).toMatchObject({ club: 'kivora' })
})

test('the server’s prices replace the app’s own by kind', async () => {
  server.standIn.trouble({ on: 'GET /games/football/shop', status: 500 })
  await expect(loadFootballPrices()).rejects.toThrow()
  const prices = await loadFootballPrices()
  expect(prices).toEqual(FOOTBALL_PRICES)
  const sent = { data: { ball: { jade: { coins: 5, gems: 7 } } } }
  server.standIn.trouble({ on: 'GET /games/football/shop', status: 200, body: sent })
  const other = await loadFootballPrices()
  expect(item('ball', 'jade', other)).toMatchObject({ price: 7, currency: 'gem' })
  expect(footballPriceOf(other, 'ball', 'retro')).toEqual(FOOTBALL_PRICES.ball.retro)
  expect(item('ball', 'classic')).toMatchObject({ price: 0, owned: true })
})
