import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import * as haptics from '#/core/device/haptics'
import { apiRequest } from '#/core/net/request/apiClient'
import { useWalletStore } from '#/rewards/walletStore'
import { currentAlert } from '#/ui/kit/notices/alertStore'
import { standInForTests } from '../../../../dev/server/standInForTests'
import type { User } from '../../../../dev/server/world'
import { useNextGamesStore } from './nextGamesStore'
import { toggleVote } from './toggleVote'

const server = standInForTests()
let user: User
const store = () => useNextGamesStore.getState()
/**
 * Finds the row anew on each call, so it shows the current state. Votes replace rows in place, so
 * it stays the same game.
 */
const wanted = () => store().rows.find(({ state }) => state === 'listed')!

beforeEach(async () => {
  user = await server.signIn({ me: { coins: 100, diamonds: 5 } })
  // The wallet must match the account above, since later tests compare both after a payment.
  useWalletStore.setState({ coins: 100, diamonds: 5 })
  await store().sync()
})

test('a vote shows at once, and can be withdrawn while it is being sent', async () => {
  const { id, votes } = wanted()
  // Not awaited on purpose. The row changes before the first request is answered, and the second
  // call only notes the new choice, which the first call's loop then sends. With 12 votes, the row
  // goes to 13 and back to 12.
  const given = store().vote(id)
  expect(wanted()).toMatchObject({ votes: votes + 1, mine: { voted: true } })
  expect(await store().vote(id)).toBe('ok')
  expect(await given).toBe('ok')
  await store().sync()
  expect(store().rows.find((game) => game.id === id)).toMatchObject({ votes, mine: { voted: false } })
})

test('quick votes for several games all count', async () => {
  const ids = store()
    .rows.filter(({ state }) => state === 'listed')
    .map(({ id }) => id)
  // With a single game, the test would pass without any votes running side by side.
  expect(ids.length).toBeGreaterThan(1)
  await Promise.all(ids.map((id) => store().vote(id)))
  await store().sync()
  expect(store().rows.flatMap(({ id, mine }) => (mine.voted ? id : []))).toEqual(ids)
})

test('the user feels and reads that a vote was refused', async () => {
  const felt = vi.spyOn(haptics, 'haptic').mockReturnValue(undefined)
  onTestFinished(() => felt.mockRestore())
  await toggleVote(wanted())
  server.standIn.trouble({ on: 'POST /games/next/:id/vote', status: 409 })
  await toggleVote(wanted())
  // The first tap gives `success`. The second, a withdrawal, gives `select` at once and `error`
  // when it is refused.
  expect(felt.mock.calls).toEqual([['success'], ['select'], ['error']])
  expect(currentAlert()).toMatchObject({ title: expect.any(String) })
})

test('a refused vote is undone, even if the list can’t be read again', async () => {
  const before = wanted()
  server.standIn.trouble({ on: 'POST /games/next/:id/vote', status: 409 })
  // As the list can't be read either, the old row must come from the copy that `vote` kept.
  server.standIn.trouble({ on: 'GET /games/next', status: 503 })
  expect(await store().vote(before.id)).toBe('refused')
  expect(wanted()).toEqual(before)
  expect(store().busy).toBeNull()
})

test('a vote that counts although its responses were lost is no failure', async () => {
  // The server handles the vote, but its response is lost. `vote` then reads the list, finds the
  // wanted choice there and reports `ok`.
  server.standIn.trouble({ on: 'POST /games/next/:id/vote', drop: 'after', times: 9 })
  expect(await store().vote(wanted().id)).toBe('ok')
  expect(wanted().mine.voted).toBe(true)
})

test.each([
  ['', true],
  [', even if it can’t be loaded again', false],
])('a list that was requested before a vote doesn’t hide the vote%s', async (_, isReadAgain) => {
  // This list is from before the vote. It is held back until the vote is done, so `sync` receives
  // it last and must notice that another request has been sent since it started.
  const old = await apiRequest('/games/next')
  const letGo = server.standIn.hold('GET /games/next', { status: 200, body: old })
  const read = store().sync()
  await letGo.reached
  await store().vote(wanted().id)
  if (!isReadAgain) server.standIn.trouble({ on: 'GET /games/next', status: 503 })
  letGo()
  await read
  expect(wanted().mine.voted).toBe(true)
})

test('coins whose response is lost are charged once', async () => {
  const { id, coins, backers } = wanted()
  server.standIn.trouble({ on: 'POST /games/next/:id/pledge', drop: 'after' })
  expect(await store().pledge(id, 50)).toBe('ok')
  // One charge of 50 leaves 50 of the 100 coins. A second charge would leave none.
  expect(user.me.coins).toBe(50)
  expect(useWalletStore.getState()).toMatchObject({ coins: 50, diamonds: 5 })
  expect(wanted()).toMatchObject({ coins: coins + 50, backers: backers + 1, mine: { coins: 50 } })
})

test('a user who signs out during a vote and returns can vote again', async () => {
  const letGo = server.standIn.hold('POST /games/next/:id/vote')
  const vote = store().vote(wanted().id)
  await letGo.reached
  // The new sign-in changes the session, so the vote's answer is ignored. `busy` must be cleared
  // all the same, or it would block later requests.
  await server.signIn(user)
  letGo()
  await vote
  expect(store().busy).toBeNull()
})

test.each([
  ['too few coins', 250, undefined, 'short'],
  ['no answer', 50, { drop: 'before', times: 3 }, 'unsure'],
  ['a server error', 50, { status: 500, times: 3 }, 'unsure'],
  ['a restricted account', 50, { status: 403, body: { error: 'sanctioned' } }, 'restricted'],
] as const)('%s: nothing is paid', async (_, coins, error, outcome) => {
  const before = wanted()
  if (error) server.standIn.trouble({ on: 'POST /games/next/:id/pledge', ...error })
  expect(await store().pledge(before.id, coins)).toBe(outcome)
  expect(wanted()).toEqual(before)
  expect([user.me.coins, useWalletStore.getState().coins]).toEqual([100, 100])
})

test('up to three ideas can wait for their review', async () => {
  const suggest = (title: string) => store().propose(title, 'Everybody draws and one guesses')
  expect([await suggest('One'), await suggest('Two')]).toEqual(['ok', 'ok'])
  expect(store().meta?.canPropose).toBe(true)
  expect(await suggest('Three')).toBe('ok')
  // Two waiting ideas are below the limit of three, the third reaches it. `propose` doesn't check
  // `canPropose` itself, so the fourth is still sent and the server refuses it.
  expect(store().meta?.canPropose).toBe(false)
  expect(await suggest('Four')).toBe('limit')
  // The empty objects match any row, so this checks the first idea and that there are exactly
  // three.
  expect(store().rows.filter(({ own }) => own)).toMatchObject([{ title: { en: 'One' }, review: 'pending' }, {}, {}])
})
