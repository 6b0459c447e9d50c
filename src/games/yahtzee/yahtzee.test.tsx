/*
 * Plays Yahtzee in a real browser, first on an offline table and then against the development
 * server. The user acts through the rendered screen or a table object, while friends act through
 * plain requests under their own sessions. Since dice animations, requests and channel messages
 * take time, most steps wait for a visible state before the next one begins. Texts are matched in
 * Persian and English, so the tests pass in either language.
 */
import { createMemoryRouter, RouterProvider } from 'react-router'
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { apiRequest } from '#/core/net/request/apiClient'
import { isChannelSubscribed, startRealtime, watchUserChannel } from '#/core/realtime/socket'
import { joinQueue } from '#/games/platform/lobby/queue'
import { matchChannel } from '#/games/platform/match/transport'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { signInFriend } from '../../../dev/server/signInFriend'
import '#/ui/theme.css'
import { OfflineYahtzeeTable } from './bot/OfflineYahtzeeTable'
import { OnlineYahtzeeTable } from './online/OnlineYahtzeeTable'
import { yahtzeeRoll } from './online/yahtzeeCalls'
import { YAHTZEE_BOXES, type YahtzeeBox } from './rules/yahtzeeScore'
import { NO_HOLDS } from './rules/yahtzeeSeat'
import { YahtzeeEndGate } from './table/YahtzeeEndScreen'
import { YahtzeeTableScreen } from './table/YahtzeeTableScreen'
import { YahtzeeHome } from './YahtzeeHome'

const { signIn } = claimStandIn()

/**
 * Null where nobody can throw, despite the assertion. Two tests rely on that to show that the
 * button is absent.
 */
const throwButton = () => document.querySelector<HTMLButtonElement>('[data-yz-roll]')!
const row = (box: YahtzeeBox) => document.querySelector<HTMLButtonElement>(`[data-box=${box}]`)!
const dice = () => [...document.querySelectorAll<HTMLButtonElement>('.yz-slot')]
/**
 * The label is the number on the die, or a request to throw first while there are no dice.
 */
const faces = () => dice().map((die) => die.getAttribute('aria-label'))
/** No box can be filled while the dice are in the air. */
const waitForDice = () => vi.waitFor(() => expect(row('chance').ariaDisabled).toBeNull())
/** How many reactions fly over the upper and the lower player. */
const flights = () => [...document.querySelectorAll('.reaction-seat')].map((seat) => seat.querySelectorAll('.reaction-flight').length)
const heading = (name: RegExp) => page.getByRole('heading', { name })

/**
 * The path '*' matches every address, so the element stays mounted when the lobby navigates. The
 * router is returned for reading the address afterwards.
 */
async function renderScreen(element: React.ReactNode, path = '/yahtzee') {
  const router = createMemoryRouter([{ path: '*', element }], { initialEntries: [path] })
  await render(<RouterProvider router={router} />)
  return router
}

test('throw, hold, throw again and fill a box: the last round ends with a new record', async () => {
  const table = new OfflineYahtzeeTable(null, 3)
  // Plays all rounds but one without the screen. The box left over has to be 'chance', which is
  // clicked below to end the game.
  for (const box of YAHTZEE_BOXES.slice(0, -1)) {
    await table.roll(NO_HOLDS)
    await table.score(box)
  }
  const onBest = vi.fn()
  await renderScreen(
    <>
      <YahtzeeTableScreen table={table} onExit={vi.fn()} coach />
      <YahtzeeEndGate table={table} best={1} onBest={onBest} onAgain={vi.fn()} onBack={vi.fn()} />
    </>,
  )
  // Without a throw there is nothing to write into a box.
  expect(row('chance').ariaDisabled).toBe('true')
  await userEvent.click(throwButton())
  await waitForDice()
  const first = faces()
  await userEvent.click(dice()[1]!)
  await userEvent.click(dice()[4]!)
  expect(dice().map((die) => die.ariaPressed)).toEqual(['false', 'true', 'false', 'false', 'true'])
  await userEvent.click(throwButton())
  await waitForDice()
  // Only the held dice are compared, since a die thrown again may land on the same face.
  expect([faces()[1], faces()[4]]).toEqual([first[1], first[4]])
  await userEvent.click(row('chance'))
  await expect.element(heading(/^(امتیاز شما|Your score)$/)).toBeVisible()
  await expect.element(page.getByText(/^(رکورد تازه|New record)$/)).toBeVisible()
  // Fails as well if the record is reported twice.
  await vi.waitFor(() => expect(onBest).toHaveBeenCalledExactlyOnceWith(table.get().me.total))
})

test('a link to practice opens one game, and leaving it leads to the lobby', async () => {
  await renderScreen(<YahtzeeHome />, '/yahtzee?practice=1')
  const leave = page.getByRole('button', { name: /^(ترک بازی|Leave the game)$/ })
  await leave.click()
  // Leaving has to be confirmed, and the second button has the same name. The last one in the page
  // is the confirmation.
  await leave.last().click()
  await expect.element(page.getByRole('button', { name: /^(تمرین|Practice)$/ })).toBeVisible()
  expect(throwButton()).toBeNull()
})

// Runs before the first test, although it stands below it.
beforeAll(() => startRealtime())

test('two users who search for an opponent play each other, round by round, until one leaves', async () => {
  // Comes before rendering, because a search without a session ends in a duel against the house.
  watchUserChannel(await signIn())
  const requestAsFriend = await signInFriend()
  const router = await renderScreen(<YahtzeeHome />, '/yahtzee?play=1')
  // Repeated, because the user's own request may not have reached the queue when the friend first
  // asks.
  await vi.waitFor(async () => expect(await requestAsFriend('/games/yahtzee/queue', {})).toMatchObject({ status: 'matched' }))
  await vi.waitFor(() => expect(row('chance')).not.toBeNull())
  // The lobby puts the id into the address as soon as it has a match.
  const match = new URLSearchParams(router.state.location.search).get('match')
  await userEvent.click(throwButton())
  await waitForDice()
  await userEvent.click(row('chance'))
  await vi.waitFor(() => expect(row('chance').ariaDisabled).toBe('true'))
  // A row that is only aria-disabled keeps the focus, so keyboard users don't lose their place.
  expect(document.activeElement).toBe(row('chance'))

  // The row is filled before the server has received the request.
  const players = expect.arrayContaining([expect.objectContaining({ round: 1 })])
  // The friend's next answer must show this user in round 1, so the server has to know of the
  // score first.
  await vi.waitFor(async () => expect(await apiRequest(`/games/matches/${match}`)).toMatchObject({ data: { players } }))
  const { data } = await requestAsFriend(`/games/yahtzee/matches/${match}/roll`, { round: 0, held: NO_HOLDS })
  // Seen by the friend, the other seat is this user, who is a round ahead while the friend is
  // still in round 0.
  expect(data.players.find(({ seat }: { seat: number }) => seat !== data.me.seat)).toMatchObject({ round: 1, card: {} })
  await requestAsFriend(`/games/yahtzee/matches/${match}/score`, { round: 0, box: 'chance' })
  await expect.element(page.getByText(/^(پس از ۱ دور|After 1 round)$/)).toBeVisible()
  await page.getByRole('button', { name: /^(واکنش|React)$/ }).click()
  await page.getByRole('button', { name: /^(ارسال خنده|Send a laugh)$/ }).click()
  // The user's own reaction flies over the lower player, the second number.
  await expect.poll(flights).toEqual([0, 1])
  await requestAsFriend(`/games/yahtzee/matches/${match}/leave`, {})
  await expect.element(heading(/^(حریف بازی را ترک کرد|Your opponent left the game)$/)).toBeVisible()
})

test('moves made on the user’s other phone appear here', async () => {
  watchUserChannel(await signIn())
  const requestAsFriend = await signInFriend()
  // The friend queues first, so that joinQueue finds an opponent at once and returns a match.
  await requestAsFriend('/games/yahtzee/queue', {})
  const match = await joinQueue('yahtzee')
  const table = new OnlineYahtzeeTable(match!, false)
  // Also runs when an expectation fails, so the table doesn't listen on into later tests.
  onTestFinished(() => table.dispose())
  // The throws below bypass the table, which hears of them through this channel. It must be
  // listening before the first one.
  await vi.waitFor(() => expect(isChannelSubscribed(matchChannel(match!.id))).toBe(true))
  for (const rolls of [1, 2]) {
    await yahtzeeRoll(match!.id, 0, NO_HOLDS)
    await vi.waitFor(() => expect(table.get().me.rolls).toBe(rolls))
  }
})

test('a user without a seat sees both players and their reactions, and can neither throw, react nor win', async () => {
  const players = [await signInFriend(), await signInFriend()]
  await players[0]!('/games/yahtzee/queue', {})
  // The second to queue gets the match in the answer, with its own seat in `me`.
  const { data } = await players[1]!('/games/yahtzee/queue', {})
  watchUserChannel(await signIn())
  await renderScreen(<YahtzeeHome />, `/yahtzee?match=${data.id}&watch=1`)
  await vi.waitFor(() => expect(row('chance')).not.toBeNull())
  // Exactly one null means that there is no throw button and not a single die to click.
  expect([throwButton(), ...dice()]).toEqual([null])
  expect(page.getByRole('button', { name: /^(واکنش|React)$/ }).elements()).toEqual([])
  // A reaction sent before the subscription could be missed.
  await vi.waitFor(() => expect(isChannelSubscribed(matchChannel(data.id))).toBe(true))
  // Spectators see the first player, seat 0, at the bottom. If the reacting friend sits there, the
  // flights are [0, 1], otherwise [1, 0].
  const isAtBottom = data.me.seat === 0
  await players[1]!(`/games/matches/${data.id}/react`, { emoji: 'good' })
  await expect.poll(flights).toEqual(isAtBottom ? [0, 1] : [1, 0])
  await players[0]!(`/games/yahtzee/matches/${data.id}/leave`, {})
  // The heading ends with the verb because a spectator is told who won.
  await expect.element(heading(/( برد| won)$/)).toBeVisible()
  // Neither another game nor any text starting with a plus sign is shown to someone who didn't
  // play.
  expect(page.getByRole('button', { name: /^(بازی دوباره|Play again)$/ }).elements()).toEqual([])
  expect(page.getByText(/^\+/).elements()).toEqual([])
})
