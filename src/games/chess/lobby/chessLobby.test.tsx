/*
 * Clicks through the lobby in a browser while friends act by requests of their own. Before each
 * test the stashed match and the chess store are reset, and a user signs in and waits for their
 * channel. Where stands in for the other screens: it prints the address, which shows where the
 * lobby has led.
 */
import { MemoryRouter, Route, Routes, useLocation } from 'react-router'
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { isChannelSubscribed, startRealtime, watchUserChannel } from '#/core/realtime/socket'
import '#/ui/theme.css'
import { claimStandIn } from '../../../../dev/server/claimStandIn'
import { signInFriend } from '../../../../dev/server/signInFriend'
import { useWaitedMatches } from '../../platform/lobby/waitedMatches'
import { takeStashedMatch } from '../../platform/match/stashedMatch'
import { userChannel } from '../../platform/match/transport'
import { useChessStore } from '../table/chessSettingsStore'
import { ChessLobby } from './ChessLobby'

const { signIn } = claimStandIn()
setLocale('en')

beforeAll(() => startRealtime())
beforeEach(async () => {
  // The stashed match and the store live in modules, so they would otherwise carry over from the
  // test before.
  takeStashedMatch(null)
  useChessStore.setState(useChessStore.getInitialState())
  watchUserChannel(await signIn())
  // Without this wait, a match announced early in a test could be missed.
  await vi.waitFor(() => expect(isChannelSubscribed(userChannel())).toBe(true))
})

const Where = () => {
  const { pathname, search } = useLocation()
  return <output>{pathname + search}</output>
}
/**
 * The query decides how the user arrives; with ?friend=1 a table is opened without a click.
 */
const renderLobby = (query = '') =>
  render(
    <MemoryRouter initialEntries={[`/chess/lobby${query}`]}>
      <div style={{ position: 'relative', height: 720, width: 360 }}>
        <Routes>
          <Route path="/chess/lobby" element={<ChessLobby />} />
          <Route path="*" element={<Where />} />
        </Routes>
      </div>
    </MemoryRouter>,
  )
const button = (name: string | RegExp) => page.getByRole('button', { name })
const isAt = (id: number) => expect.element(page.getByText(`/chess?match=${id}`)).toBeVisible()

test('a search finds an opponent who waits for the same time control, and the phone vibrates', async () => {
  const vibrated = vi.spyOn(navigator, 'vibrate')
  onTestFinished(() => vibrated.mockRestore())
  const requestAsFriend = await signInFriend()
  const searchAsFriend = () => requestAsFriend('/games/chess/queue', { tc: 'bullet' })
  expect(await searchAsFriend()).toEqual({ status: 'waiting' })
  // Requests must continue, because the server drops users who stop asking.
  const found = vi.waitFor(async () => {
    // A failed expectation makes waitFor ask again, and the matched answer is what it finally
    // returns. The promise isn't awaited yet, so the friend keeps asking while the page is being
    // used.
    const answer = await searchAsFriend()
    expect(answer.status).toBe('matched')
    return answer
  })
  await renderLobby()
  await button('Find an opponent').click()
  await button('Minimise').click()
  await expect.element(button(/^Looking for an opponent/)).toBeVisible()
  // The search is already running when bullet is chosen, so it has to go on with the new time
  // control to meet the friend.
  await button(/^Bullet/).click()
  const { data } = await found
  await isAt(data.id)
  // Buttons vibrate only once.
  expect(vibrated.mock.lastCall?.[0]).toHaveLength(5)
  // The lobby has put the match aside under its id, and its board shows which time control was
  // used.
  expect(takeStashedMatch(data.id)).toMatchObject({ board: { tc: 'bullet' } })
})

test('a friend joins with the table’s code, which is the only way into a daily game', async () => {
  useChessStore.setState({ tc: 'daily' })
  await renderLobby('?friend=1')
  await expect.element(button('Find an opponent')).not.toBeInTheDocument()
  const code = page.getByText(/^\d{6}$/)
  await expect.element(code).toBeVisible()
  const number = code.element().textContent
  await button('Keep it open').click()
  // Blitz is chosen while the daily table is open. The sheet must still say Daily, and so must the
  // friend's match, since a table keeps the time control it was opened with.
  await button(/^Blitz/).click()
  await button(`Table ${number}`).click()
  await expect.element(page.getByText('Chess · Daily')).toBeVisible()
  const requestAsFriend = await signInFriend()
  const { data } = await requestAsFriend(`/games/rooms/code/${number}`)
  const { match } = await requestAsFriend(`/games/rooms/${data.id}/join`, {})
  expect(match.board.tc).toBe('daily')
  await isAt(match.id)
})

test('after a restart, a new time control is saved once no friend can join a chess table any more', async () => {
  const fetched = vi.spyOn(globalThis, 'fetch')
  onTestFinished(() => fetched.mockRestore())
  await renderLobby()
  // Each row has a table's kind, the milliseconds it has left and the button to click. Bullet is
  // held back, as the daily table has a minute left, and is sent when the second row puts that
  // table's end in the past. Rapid then goes out directly. So does Blitz, because 5 is no chess
  // time control and its open table doesn't count.
  for (const [kind, left, chosen] of [
    ['daily', 60_000, /^Bullet/],
    ['daily', -60_000, /^Rapid/],
    ['5', 60_000, /^Blitz/],
  ] as const) {
    useWaitedMatches.setState({ kinds: { 7: kind }, tables: { 7: Date.now() + left } })
    await button(chosen).click()
  }
  // Collects the bodies of the settings requests in the order they were sent; other requests give
  // an empty array, which flatMap drops.
  const savedSettings = () =>
    fetched.mock.calls.flatMap(([path, options]) => (String(path).endsWith('/chess/settings') ? options?.body : []))
  await vi.waitFor(() => expect(savedSettings()).toEqual(['{"tc":"bullet"}', '{"tc":"rapid"}', '{"tc":"blitz"}']))
})

test('an unknown code is rejected, and the code of a running game opens it for watching', async () => {
  // Two friends are needed, because the user must come upon a game between others.
  const [requestAsFriend, another] = [await signInFriend(), await signInFriend()]
  await renderLobby()
  await button('Enter a code').click()
  const field = page.getByRole('textbox')
  await userEvent.fill(field, '000000')
  await expect.element(page.getByText('No table of this game has that code')).toBeVisible()
  // Begins only now, because the game ends if its first move is late.
  const { data: room } = await requestAsFriend('/games/rooms', { game: 'chess', private: true, cup_id: null })
  const { match } = await another(`/games/rooms/${room.id}/join`, {})
  // Filling in the code sends it without a tap on the button. The user has no seat in this match,
  // so the address ends in watch=1.
  await userEvent.fill(field, room.code)
  await expect.element(page.getByText(`/chess?match=${match.id}&watch=1`)).toBeVisible()
})
