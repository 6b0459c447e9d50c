import { expect, onTestFinished, test, vi } from 'vitest'
import { matchById, openMatch, playAction } from '../../../../dev/server/matches/matches'
import { holdingsOf } from '../../../../dev/server/routes/session'
import { standInForTests } from '../../../../dev/server/standInForTests'
import { joinNardMatch } from './nardOnline'

// Without a socket, steps only arrive through the API.
vi.stubGlobal('WebSocket', { OPEN: 1 })
// A real `EventTarget`, so that a test can dispatch `visibilitychange` on it.
vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: false }))
const server = standInForTests()

async function joinMatch() {
  const me = await server.signIn()
  const opponent = server.standIn.world.addUser({ name: 'Reza' })
  const { id } = openMatch(server.standIn, 'nard', [me, opponent])
  const { table, startFollowing } = joinNardMatch(id, false)
  // `startFollowing` returns the function that stops it, which runs when the test has finished.
  onTestFinished(startFollowing())
  await vi.waitFor(() => expect(table.getState().ready).toBe(true))
  return { me, table, match: matchById(server.standIn, id), leave: () => playAction(server.standIn, opponent, id, 'leave', {}) }
}

test('when the opponent leaves, the result contains what the server has paid', async () => {
  const { me, table, match, leave } = await joinMatch()
  match.hasBegun = true
  const before = holdingsOf(me).coins
  leave()
  await vi.waitFor(() =>
    expect(table.getState()).toMatchObject({ state: { phase: 'over' }, prize: { coins: holdingsOf(me).coins - before } }),
  )
  expect(table.getState().prize!.xp).toBeGreaterThan(0)
})

test('a match that ends during its first roll stays over', async () => {
  const { table, leave } = await joinMatch()
  // Called without waiting for `busy` to end, so the first roll is still being shown.
  leave()
  // The match is read again while the dice are rolling.
  document.dispatchEvent(new Event('visibilitychange'))
  await vi.waitFor(() => expect(table.getState()).toMatchObject({ prize: {}, busy: false }))
  expect(table.getState().state.phase).toBe('over')
})

test('a match that ends while the app is frozen stays over', async () => {
  const { table, match, leave } = await joinMatch()
  await vi.waitFor(() => expect(table.getState().busy).toBe(false))
  // Faked only after the first roll has ended, which needs real timers.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const board = match.board as { since: number }
  // The time is up, so the server plays a turn.
  board.since -= 60_000
  await vi.waitFor(() => expect(table.getState().busy).toBe(true))
  leave()
  // All timers run out at once, also those that detect a stuck turn.
  vi.advanceTimersByTime(60_000)
  await vi.waitFor(() => expect(table.getState().state.phase).toBe('over'))
  // Gives anything still waiting another ten seconds to change the phase back.
  await vi.advanceTimersByTimeAsync(10_000)
  expect(table.getState().state.phase).toBe('over')
})
