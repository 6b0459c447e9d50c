import { MemoryRouter, Route, Routes, useLocation } from 'react-router'
import { afterEach, beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { isMe } from '#/account/ownIdentity'
import { setLocale } from '#/core/i18n/locale'
import { REPEAT_PAUSES } from '#/core/net/request/repeatPauses'
import { sendQueuedWrites } from '#/core/net/writing/writeQueue'
import { forceReconnect, isChannelSubscribed, isRealtimeConnected, startRealtime, watchUserChannel } from '#/core/realtime/socket'
import { handleBack } from '#/ui/navigation/backStack'
import '#/ui/theme.css'
import { claimStandIn } from '../../../../dev/server/claimStandIn'
import { signInFriend } from '../../../../dev/server/signInFriend'
import { noteOpened } from '../../platform/lobby/waitedMatches'
import { fetchMatch } from '../../platform/match/matchCalls'
import { stashMatch, takeStashedMatch } from '../../platform/match/stashedMatch'
import { matchChannel, userChannel } from '../../platform/match/transport'
import { createRoom } from '../../platform/rooms/roomCalls'
import { ChessGame } from './ChessGame'
import { playChessMove, saveChessTc } from './chessApi'
import { mySeatIn } from './chessMatchState'
import { type FollowedChessMatch, followChessMatch } from './followChessMatch'

const { script, signIn } = claimStandIn()
// The tests find buttons and texts by their English wording.
setLocale('en')

let requestAsFriend: Awaited<ReturnType<typeof signInFriend>>
let id: number
/**
 * Reads `id` and `requestAsFriend` at the time of the call, since both change from test to test.
 * The fixed version is higher than that of any match here, so a test needn't keep count of the
 * opponent's versions.
 */
const playAsOpponent = (uci: string) => requestAsFriend(`/games/chess/matches/${id}/play`, { uci, version: 99 })

/** Starts matches until the server's random choice gives the user this seat. */
async function startMatchAtSeat(seat: number): Promise<void> {
  // Each round opens a new room and lets the friend join, which starts a match. If the user got
  // the other seat, that match is left behind and the next round replaces `id`.
  for (;;) {
    const { room } = await createRoom('chess', null, true)
    const { match } = await requestAsFriend(`/games/rooms/${room!.id}/join`, {})
    id = match.id
    if (isMe(match.players[seat].user.id)) return
    // Otherwise, the app would announce this match and close the next table for it.
    noteOpened(id)
  }
}

/** The same in a daily game. All others end if a first move takes half a minute, which a busy machine may need for some taps. */
async function startDailyMatchAtSeat(seat: number): Promise<void> {
  // The time control has to be saved before the room is created. It doesn't carry over to the next
  // test, because `beforeEach` saves `rapid` again.
  await saveChessTc('daily')
  await startMatchAtSeat(seat)
}

beforeAll(() => startRealtime())
beforeEach(async () => {
  watchUserChannel(await signIn())
  // Without this wait, a match could start before the user's channel is subscribed, and its events
  // would be missed.
  await vi.waitFor(() => expect(isChannelSubscribed(userChannel())).toBe(true))
  await saveChessTc('rapid')
  requestAsFriend = await signInFriend()
})

let stop = () => {}
// Stops the followed match first, so that it doesn't react to the changes below. A test that has
// cut the socket may leave it disconnected, hence the forced reconnect.
afterEach(async () => {
  stop()
  await script('endTroubles')
  if (!isRealtimeConnected()) forceReconnect()
})
async function startFollowing(watching = false): Promise<FollowedChessMatch> {
  const match = followChessMatch(id, watching)
  stop = match.startFollowing(() => {})
  await vi.waitFor(() => expect(match.store.getState().phase).toBe('playing'))
  return match
}
const waitUntil = (check: () => void) => vi.waitFor(check)

test('each move appears on the board once, the user’s own before the server confirms it', async () => {
  await startMatchAtSeat(0)
  const match = await startFollowing()
  const currentState = () => match.store.getState()
  // From here on, the opponent's moves can arrive through the socket.
  await waitUntil(() => expect(isChannelSubscribed(matchChannel(id))).toBe(true))
  const sent = match.playOwnMove('e2e4')
  // `playOwnMove` sets `pending` before its first await, so the move is visible here although no
  // response can have arrived yet.
  expect(currentState()).toMatchObject({ pending: 'e2e4', moves: [] })
  // Has no effect: `canMove` is false while another move is pending.
  await match.playOwnMove('d2d4')
  await sent
  expect(currentState()).toMatchObject({ pending: null, moves: ['e2e4'], version: 1, notice: null })
  // Has no effect either, as after one confirmed move it's seat 1's turn. The opponent's reply
  // then makes it the user's turn, which ends the review of ply 0.
  await match.playOwnMove('d2d4')
  match.showPly(0)
  await playAsOpponent('e7e5')
  await waitUntil(() => expect(currentState()).toMatchObject({ moves: ['e2e4', 'e7e5'], version: 2, reviewPly: null }))
  // Black's pawn on e5 blocks this move. `GameLine` rejects it, so it never becomes pending.
  await match.playOwnMove('e4e5')
  expect(currentState().pending).toBeNull()
})

test('a move stays if its response is lost, and is taken back with a notice if the server refuses it', async () => {
  await startMatchAtSeat(0)
  const match = await startFollowing()
  const currentState = () => match.store.getState()
  await script('silence', { on: true })
  await script('cut')
  await waitUntil(() => expect(isChannelSubscribed(matchChannel(id))).toBe(false))
  // The server handles the move, but its response is dropped. The app has to find the move in the
  // match itself instead of taking it back.
  await script('trouble', { on: 'POST /games/chess/matches/:id/play', drop: 'after' })
  await match.playOwnMove('e2e4')
  expect(currentState()).toMatchObject({ moves: ['e2e4'], pending: null, notice: null })

  // The socket is silent, so the app requests the match.
  await playAsOpponent('e7e5')
  await waitUntil(() => expect(currentState().moves).toHaveLength(2))
  // A refusal isn't sent again, unlike a lost request. The move is taken back at once, with the
  // notice for an outdated position.
  await script('trouble', { on: 'POST /games/chess/matches/:id/play', status: 409 })
  await match.playOwnMove('d2d4')
  expect(currentState()).toMatchObject({ moves: ['e2e4', 'e7e5'], pending: null, notice: 'chess.stale' })
})

test('a move that got lost on the way is sent again', async () => {
  await startMatchAtSeat(0)
  const match = await startFollowing()
  await script('silence', { on: true })
  await script('cut')
  await waitUntil(() => expect(isChannelSubscribed(matchChannel(id))).toBe(false))
  // As often as the request itself is repeated.
  await script('trouble', { on: 'POST /games/chess/matches/:id/play', status: 503, times: 3 })
  // The first attempt uses up all three failures through the request's own repetitions. After a
  // pause, the loop in `playOwnMove` sends the move once more, and this time it arrives.
  await match.playOwnMove('e2e4')
  expect(match.store.getState()).toMatchObject({ moves: ['e2e4'], pending: null, notice: null })
})

test('a move that the server can’t process is taken back with the reason after some attempts', async () => {
  // Each attempt is a single request. With its repetitions, all attempts would take ten seconds.
  const pauses = REPEAT_PAUSES.splice(0)
  onTestFinished(() => void REPEAT_PAUSES.push(...pauses))
  await startMatchAtSeat(0)
  const match = await startFollowing()
  await script('silence', { on: true })
  await script('cut')
  await waitUntil(() => expect(isChannelSubscribed(matchChannel(id))).toBe(false))
  await script('trouble', { on: 'POST /games/chess/matches/:id/play', status: 500, times: 999 })
  // Collects every notice, because one that has been replaced or has timed out is no longer in the
  // state.
  const notices = new Set<string | null>()
  match.store.subscribe(({ notice }) => notices.add(notice))
  void match.playOwnMove('e2e4')
  // Between its five attempts, the move waits 1, 2, 3 and 4 seconds, or until the app is online
  // again. Repeating the event skips these waits.
  await waitUntil(() => {
    // Ends the pauses.
    dispatchEvent(new Event('online'))
    expect(notices).toContain('failure.server')
  })
  expect(match.store.getState()).toMatchObject({ moves: [], pending: null })
})

test('a move that the server hasn’t got when the user leaves the board is sent later', async () => {
  await startMatchAtSeat(0)
  const match = await startFollowing()
  await script('silence', { on: true })
  await script('cut')
  await waitUntil(() => expect(isChannelSubscribed(matchChannel(id))).toBe(false))
  await script('trouble', { on: 'POST /games/chess/matches/:id/play', drop: 'before', times: 99 })
  const sent = match.playOwnMove('e2e4')
  // Stopping hands the pending move to the write queue, together with the version it was made for.
  stop()
  // Keeps `afterEach` from running the same cleanups again.
  stop = () => {}
  await sent
  // Back at the board, the move is still shown.
  const again = await startFollowing()
  // The first snapshot takes the queued move back and plays it anew, which makes it pending again.
  // The next `stop` queues it a second time.
  await waitUntil(() => expect(again.store.getState().pending).toBe('e2e4'))
  stop()
  stop = () => {}
  // Only now can requests to play a move get through, so the queue can deliver it.
  await script('endTroubles')
  await sendQueuedWrites()
  expect((await fetchMatch(id)).board).toMatchObject({ moves: ['e2e4'] })
})

test('a user who watches their own match has no seat', async () => {
  await startMatchAtSeat(0)
  const match = await startFollowing(true)
  expect(mySeatIn(match.store.getState())).toBeNull()
  await match.playOwnMove('e2e4')
  expect(match.store.getState().pending).toBeNull()
})

// Asking for another id also discards the match, so even the right id gets null afterwards. A
// screen without an id in its address takes whatever is stashed.
test('a match passed on by the lobby can be taken once, and only by its own screen', () => {
  const match = { id: 9 } as Parameters<typeof stashMatch>[0]
  stashMatch(match)
  expect([takeStashedMatch(7), takeStashedMatch(9)]).toEqual([null, null])
  stashMatch(match)
  expect(takeStashedMatch(null)).toBe(match)
})

/**
 * Stands for every other screen and shows its path, so that tests can see where the game has
 * navigated.
 */
const Where = () => <output>{useLocation().pathname}</output>
async function openGame(query = '') {
  await render(
    <MemoryRouter initialEntries={[`/chess?match=${id}${query}`]}>
      <div style={{ position: 'relative', height: 720, width: 360 }}>
        <Routes>
          <Route path="/chess" element={<ChessGame />} />
          <Route path="*" element={<Where />} />
        </Routes>
      </div>
    </MemoryRouter>,
  )
}
const button = (name: string | RegExp) => page.getByRole('button', { name })

/** Taps two squares, with White at the bottom unless `black`. */
async function tapMove(uci: string, black = false): Promise<void> {
  const field = page.getByRole('img', { name: 'Chess' })
  for (const square of [uci.slice(0, 2), uci.slice(2)]) {
    const { width } = field.element().getBoundingClientRect()
    const [file, rank] = [square.charCodeAt(0) - 97, Number(square[1]) - 1]
    const [x, y] = black ? [7.5 - file, rank + 0.5] : [file + 0.5, 7.5 - rank]
    await userEvent.click(field, { position: { x: (x * width) / 8, y: (y * width) / 8 } })
  }
}

test('Black mates in two: the board, the checkmate overlay and the result are shown', async () => {
  await startDailyMatchAtSeat(1)
  await openGame()
  await expect.element(button('Cancel game')).toBeVisible()
  await playAsOpponent('f2f3')
  // A tap before the opponent's move has arrived would be lost, as it wouldn't be the user's turn
  // yet.
  await expect.element(button('f3')).toBeVisible()
  await tapMove('e7e5', true)
  await expect.element(button('Resign')).toBeVisible()
  await playAsOpponent('g2g4')
  await expect.element(button('g4')).toBeVisible()
  await tapMove('d8h4', true)
  await button('Continue').click()
  await expect.element(page.getByRole('heading', { name: 'You won' })).toBeVisible()
  await expect.element(page.getByText('+30')).toBeVisible()
  await page.getByRole('dialog').getByRole('button', { name: 'Back' }).click()
  await expect.element(page.getByText('/chess/lobby')).toBeVisible()
})

test('screen readers get the time for the first move in steps of ten seconds', async () => {
  await startMatchAtSeat(0)
  await openGame()
  // The pattern accepts a text that ends in “within 20 s”, but not one with 27 s.
  await expect.element(page.getByText(/your first move/).nth(1)).toHaveTextContent(/within \d*0 s$/)
})

test('draw offers wait for the user’s response or move, and the opponent’s resignation shows as a win with its reason', async () => {
  await startDailyMatchAtSeat(0)
  await openGame()
  // Draws can't be offered until both sides have moved, so the button is enabled only after
  // `e7e5`.
  await expect.element(button('Draw')).toBeDisabled()
  await tapMove('e2e4')
  await expect.element(button('Resign')).toBeVisible()
  await playAsOpponent('e7e5')
  await expect.element(button('Draw')).toBeEnabled()
  await requestAsFriend(`/games/chess/matches/${id}/draw`, { answer: 'offer' })
  await button('Decline').click()
  await expect.element(button('Decline')).not.toBeInTheDocument()
  await button('Draw').click()
  await expect.element(page.getByText('Draw offered. Now make your move')).toBeVisible()
  // The friend has seat 1, so leaving gives White the win.
  await requestAsFriend(`/games/chess/matches/${id}/leave`, {})
  await expect.element(page.getByRole('heading', { name: 'You won' })).toBeVisible()
  await expect.element(page.getByText(/Resignation/)).toBeVisible()
})

test('a user who resigns offline leaves the board at once', async () => {
  await startDailyMatchAtSeat(0)
  await openGame()
  await expect.element(button('Draw')).toBeDisabled()
  await tapMove('e2e4')
  await expect.element(button('Resign')).toBeVisible()
  await playAsOpponent('e7e5')
  await expect.element(button('Draw')).toBeEnabled()
  await script('silence', { on: true })
  await script('cut')
  await waitUntil(() => expect(isChannelSubscribed(matchChannel(id))).toBe(false))
  await script('trouble', { on: 'POST /games/chess/matches/:id/leave', drop: 'before', times: 99 })
  // The failed request isn't a refusal, so the phase becomes `gone` without waiting for the
  // server, and the game returns to the lobby.
  await button('Resign').click()
  await page.getByRole('dialog').getByRole('button', { name: 'Resign' }).click()
  await expect.element(page.getByText('/chess/lobby')).toBeVisible()
})

test('back also asks while the user’s first move is still being sent', async () => {
  await startMatchAtSeat(0)
  await openGame()
  await expect.element(button('Draw')).toBeDisabled()
  await script('silence', { on: true })
  // The server never gets the move. It stays pending while `moves` is still empty, and the
  // question must appear all the same.
  await script('trouble', { on: 'POST /games/chess/matches/:id/play', drop: 'before', times: 99 })
  await tapMove('e2e4')
  handleBack()
  await expect.element(button('Leave')).toBeVisible()
})

test('after the user’s first move, back asks whether to leave the match', async () => {
  await startMatchAtSeat(0)
  // Sent past the board, so the game opens with this move already in its first snapshot.
  await playChessMove(id, 'e2e4', 0)
  await openGame()
  await expect.element(button('Resign')).toBeVisible()
  // The system's back and the button on the screen must ask the same question, so the test
  // declines the first and accepts the second.
  handleBack()
  await button('Keep playing').click()
  await playAsOpponent('e7e5')
  await expect.element(button('Draw')).toBeEnabled()
  await button('Back').click()
  await button('Leave').click()
  await expect.element(page.getByText('/chess/lobby')).toBeVisible()
})

test('on a short phone, the open reactions don’t cover the buttons', async () => {
  await page.viewport(360, 568)
  await startDailyMatchAtSeat(0)
  await openGame()
  await button('React').click()
  await expect.element(button('More reactions')).toBeVisible()
  const boxOf = (part: string) => document.querySelector(part)!.getBoundingClientRect()
  // The strip still moves while it appears.
  await expect.poll(() => Math.round(boxOf('.chess-key').top - boxOf('.chess-faces').bottom)).toBeGreaterThanOrEqual(0)
})
