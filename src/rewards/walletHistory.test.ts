import { expect, test, vi } from 'vitest'
import { payRewards } from '../../dev/server/routes/wallet'
import { standInForTests } from '../../dev/server/standInForTests'
import { useLedgerStore } from './wallet/ledgerStore'
import { refreshWalletHistory } from './walletHistory'

const server = standInForTests()

test('after many payments today, the list still has those of yesterday, and reads only what is new', async () => {
  const me = await server.signIn()
  const { world, calls } = server.standIn
  const pay = (kind: string, amount: number) => payRewards(world, me, kind, [{ kind: 'coin', amount }])
  const shown = () => useLedgerStore.getState().entries.map(({ amount }) => amount)
  const readHistory = async () => {
    // Empties the log in place, so that only the requests of this refresh count.
    calls.length = 0
    await refreshWalletHistory()
    return calls.filter(({ path }) => path.startsWith('/me/wallet/history')).length
  }
  // The server's history begins with the first request for it.
  await readHistory()
  pay('topup', 1000)
  pay('gift', -600)
  for (let k = 0; k < 60; k++) pay('game', 10)
  // The gift lies below 60 newer payments, so the first page of coins isn't enough to reach it.
  expect(await readHistory()).toBeGreaterThan(2)
  expect(shown()).toContain(-600)
  const { length } = shown()
  pay('game', 11)
  // The first page of coins now ends at a known transaction, and the rest comes from memory.
  expect(await readHistory()).toBe(2)
  expect(shown()).toHaveLength(length + 1)
  expect(shown().slice(0, 2)).toEqual([11, 10])
})

test('on a bad line, the newest transactions show, and known ones are never read again', async () => {
  const me = await server.signIn()
  const { world, calls } = server.standIn
  const pay = (kind: 'gem' | 'coin', count: number) => {
    for (let k = 0; k < count; k++) payRewards(world, me, 'game', [{ kind, amount: 1 }])
  }
  const requests = () => calls.filter(({ path }) => path.startsWith('/me/wallet/history')).length
  await refreshWalletHistory()
  pay('gem', 45)
  // Makes all coins later than the gems, as the list is sorted by time.
  await new Promise((resolve) => setTimeout(resolve, 5))
  pay('coin', 110)
  calls.length = 0
  const reading = refreshWalletHistory()
  // More than two requests mean that a first page has arrived and a further one is on its way. The
  // short interval catches this moment before the reading is over.
  await vi.waitFor(() => expect(requests()).toBeGreaterThan(2), { interval: 1 })
  server.standIn.trouble({ on: 'GET /me/wallet/history', status: 503, times: 20 })
  await reading
  expect(useLedgerStore.getState().entries.length).toBeGreaterThan(20)
  server.standIn.endTroubles()

  // All gems are older than the coins that the list shows.
  await refreshWalletHistory()
  // The 110 coins fill all 100 places, so no gem is left in the list.
  expect(new Set(useLedgerStore.getState().entries.map(({ currency }) => currency))).toEqual(new Set(['coin']))
  calls.length = 0
  await refreshWalletHistory()
  // The gems are no longer in the list, but the history keeps its own memory for each currency, so
  // they aren't read again either.
  expect(requests()).toBe(2)
})

test('a payment that comes between two pages repeats no transaction', async () => {
  const me = await server.signIn()
  const { world } = server.standIn
  await refreshWalletHistory()
  const pay = () => payRewards(world, me, 'game', [{ kind: 'coin', amount: 1 }])
  for (let k = 0; k < 30; k++) pay()
  // Holds back the first request of both currencies, so that the payment arrives while the refresh
  // is running.
  const pages = ['gem', 'coin'].map(() => server.standIn.hold('GET /me/wallet/history'))
  const reading = refreshWalletHistory()
  await Promise.all(pages.map(({ reached }) => reached))
  pay()
  for (const letGo of pages) letGo()
  await reading
  const ids = useLedgerStore.getState().entries.map(({ id }) => id)
  expect(ids.length).toBeGreaterThan(29)
  expect(new Set(ids).size).toBe(ids.length)
})

test('the newest transactions show with the first page, because the others may take long on a slow line', async () => {
  const me = await server.signIn()
  const { world, calls } = server.standIn
  await refreshWalletHistory()
  for (let amount = 1; amount <= 90; amount++) payRewards(world, me, 'game', [{ kind: 'coin', amount }])
  calls.length = 0
  const requests = () => calls.filter(({ path }) => path.startsWith('/me/wallet/history')).length
  const shownAfter: number[] = []
  // Notes how many requests had been made each time the list changed with the newest payment on
  // top.
  const stop = useLedgerStore.subscribe(({ entries }) => entries[0]?.amount === 90 && shownAfter.push(requests()))
  await refreshWalletHistory()
  stop()
  // Two requests are the first pages of gems and coins, so the list was filled before any second
  // page was requested.
  expect(shownAfter[0]).toBe(2)
  expect(requests()).toBeGreaterThan(4)
})
