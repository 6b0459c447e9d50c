import { createMemoryRouter, createPath, RouterProvider, useLocation } from 'react-router'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { claimStandIn } from '../../../../dev/server/claimStandIn'
import '#/ui/theme.css'
import { useCompetitions } from '#/competitions/competitionsStore'
import { matchPath } from '#/games/platform/gamePaths'
import { gameOf } from '#/games/platform/games'
import { openHubSheet, showHubError, useHubSheet } from '#/games/platform/hub/hubSheet'
import { gamesState, useGamesHub } from '#/games/platform/hub/hubStore'
import { useQuizShown } from '#/games/platform/hub/quizShown'
import { refreshGameHistory, toActiveMatch } from '#/games/platform/hub/refreshHub'
import { announceMatch, resumeMatchInstead } from '#/games/platform/lobby/announceMatch'
import { noteOpened, useWaitedMatches } from '#/games/platform/lobby/waitedMatches'
import { parseMatch } from '#/games/platform/match/gameMatch'
import { MINUTE } from '#/lib/time'
import { useProgressStore } from '#/rewards/level/progressStore'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { GamesHub } from './GamesHub'
import { HubSheets } from './HubSheets'

const { script, signIn } = claimStandIn({ town: true })
beforeEach(async () => {
  await signIn()
  useHubSheet.setState({ sheet: null })
  useGamesHub.setState(useGamesHub.getInitialState(), true)
})

/** Renders the hub as the tab shows it, at an address, with everything that may open over it. */
async function openHub(path = '/game') {
  const at = (element: React.ReactNode) => ({ path: '*', element })
  const router = createMemoryRouter([at(<Tab />)], { initialEntries: [path] })
  await render(<RouterProvider router={router} />)
  return router
}
function Tab() {
  const { pathname } = useLocation()
  return (
    <>
      <section style={{ height: 800, overflowY: 'auto' }}>
        <GamesHub active={pathname === '/game'} />
      </section>
      <HubSheets />
      <output aria-label="path">{pathname}</output>
    </>
  )
}

const accept = () => page.getByRole('button', { name: /^(پذیرفتن|Accept)$/ })
const matches = () => page.getByRole('heading', { name: /^(بازی‌های در جریان|Active games)$/ })

test('accepting an invitation leads to exactly one match, even if the response is lost and the user taps twice', async () => {
  const router = await openHub()
  await expect.element(accept()).toBeVisible()
  await script('trouble', { on: 'POST /games/invites/:id/accept', drop: 'after' })
  const { game } = gamesState().invites[0]!
  await accept().dblClick()
  const path = page.getByRole('status', { name: 'path' })
  await expect.element(path).toHaveTextContent(game === 'quiz' ? '/game' : gameOf(game)!.home)
  const opened = createPath(router.state.location)
  expect(useHubSheet.getState().sheet).toBeNull()
  await router.navigate('/game')
  await expect.element(matches()).toBeVisible()
  await expect.element(accept()).not.toBeInTheDocument()
  expect(gamesState().active).toHaveLength(1)
  expect(opened).toBe(game === 'quiz' ? '/game' : matchPath(game, gamesState().active![0]!.id))
})

test('sheets of the hub close when the user opens a game', async () => {
  const router = await openHub()
  openHubSheet({ kind: 'history' })
  await expect.element(page.getByRole('dialog')).toBeVisible()
  await router.navigate('/ludo')
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})

test('without a connection the user isn’t offered another game', async () => {
  await openHub()
  const choices = () => page.getByRole('dialog').getByRole('button', { name: /^(شروع|Start|بستن|Close)$/ })
  showHubError('game.room.full')
  await expect.poll(() => choices().elements().length).toBe(2)
  showHubError('failure.offline')
  await expect.poll(() => choices().elements().length).toBe(1)
})

test('the history is read again after a quiz, which is played on the hub itself', async () => {
  const calls = vi.spyOn(window, 'fetch')
  onTestFinished(() => calls.mockRestore())
  const countHistoryReads = () => calls.mock.calls.filter(([address]) => String(address).includes('/games/history')).length
  await openHub()
  await vi.waitFor(() => expect(gamesState().history).not.toBeNull())
  const before = countHistoryReads()
  useQuizShown.setState({ shown: true })
  await new Promise(requestAnimationFrame)
  useQuizShown.setState({ shown: false })
  await expect.poll(countHistoryReads).toBe(before + 1)
})

test('a ranking is read once, even if it is shown in several places', async () => {
  const calls = vi.spyOn(window, 'fetch')
  onTestFinished(() => calls.mockRestore())
  const countRankingReads = () => calls.mock.calls.filter(([address]) => String(address).includes('/rankings/quiz?')).length
  await openHub()
  await vi.waitFor(() => expect([gamesState().history !== null, countRankingReads()]).toEqual([true, 1]))
  await refreshGameHistory()
  expect(countRankingReads()).toBe(1)
})

test('the user’s rank is read again when they return after some minutes, because others have played', async () => {
  await openHub()
  const rank = () => useCompetitions.getState().rankings['quiz:week']?.me.rank
  await vi.waitFor(() => expect(rank()).toBeDefined())
  await script('trouble', { on: 'GET /rankings/quiz', status: 200, body: { data: [], me: { rank: 500 } }, times: 9 })
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 4 * MINUTE })
  onTestFinished(() => void vi.useRealTimers())
  document.dispatchEvent(new Event('visibilitychange'))
  await vi.waitFor(() => expect(rank()).toBe(500))
})

test('when the user returns to the hub, the history contains the games that have ended since', async () => {
  await openHub()
  await vi.waitFor(() => expect(gamesState().history).toEqual([]))
  const game = { id: 5, game: 'chess', at: Date.now(), outcome: 'win', coins: 0, xp: 0 }
  await script('trouble', { on: 'GET /games/history', status: 200, body: { data: [game] }, times: 9 })
  document.dispatchEvent(new Event('visibilitychange'))
  await vi.waitFor(() => expect(gamesState().history).toHaveLength(1))
})

test('a link to a closed table shows a message, and is followed only once', async () => {
  const router = await openHub('/game?room=000000')
  await expect.element(page.getByText(/این میز باز نیست|This table isn’t open/)).toBeVisible()
  expect(router.state.location.search).toBe('')
})

test('a user who came to the hub by a link is asked before another match opens', async () => {
  const router = await openHub('/game?invite=7&g=chess')
  const beginMatch = (id: number) => announceMatch(parseMatch({ id, game: 'chess' })!)
  beginMatch(71)
  expect(useWaitedMatches.getState().asked?.id).toBe(71)
  // The user does something on the hub, so a match that follows is what they want.
  document.body.click()
  beginMatch(72)
  await vi.waitFor(() => expect(createPath(router.state.location)).toBe('/chess?match=72'))
})

test('a user who is already doing something on the hub isn’t taken back to a running match', async () => {
  const router = await openHub()
  document.body.click()
  await script('trouble', { on: 'GET /games/matches/:id', status: 200, body: { data: { id: 73, game: 'chess' } } })
  noteOpened(73)
  gamesState().set({ active: [toActiveMatch({ id: 73, game: 'chess', expires_at: Date.now() + 60_000 })] })
  expect(await resumeMatchInstead({ game: 'chess', isWanted: () => true, isGivenUp: () => false })).toBe(false)
  announceMatch(parseMatch({ id: 74, game: 'chess' })!)
  await vi.waitFor(() => expect(createPath(router.state.location)).toBe('/chess?match=74'))
})

test('a free spin that another phone has used isn’t offered', async () => {
  await script('trouble', { on: 'GET /wheel', status: 200, body: { day: 'today', free_used: 1 }, times: 9 })
  await openHub()
  await expect.element(page.getByRole('button', { name: /فردا دوباره رایگان|Free again tomorrow/ })).toBeVisible()
})

test('a new level is announced once, without cancelling what was tapped, but not the first level that this phone knows', async () => {
  useProgressStore.setState({ xp: 0, seenLevel: 0 })
  await openHub()
  await vi.waitFor(() => expect(useProgressStore.getState().seenLevel).toBe(1))
  const isStillHere = guardNavigation()
  useProgressStore.setState({ xp: 400 })
  await vi.waitFor(() => expect(useHubSheet.getState().sheet).toEqual({ kind: 'level', up: 3 }))
  await expect.element(page.getByRole('dialog')).toBeVisible()
  expect(isStillHere()).toBe(true)
  await userEvent.keyboard('{Escape}')
  await vi.waitFor(() => expect(useProgressStore.getState().seenLevel).toBe(3))
})
