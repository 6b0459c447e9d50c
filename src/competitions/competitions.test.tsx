import { MemoryRouter, Route, Routes, useLocation } from 'react-router'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { followChanges } from '#/app/staleLists'
import { setLocale } from '#/core/i18n/locale'
import { onChannelReady, startRealtime, watchUserChannel } from '#/core/realtime/socket'
import { useTokenStore } from '#/core/session/tokens'
import { DAY, HOUR, pause } from '#/lib/time'
import { withoutTimeout } from '#/lib/withoutTimeout.testing'
import { listenForNotifications } from '#/notifications/notificationsApi'
import { toPersonCached } from '#/people/toPersonCached'
import { useStoreSheet } from '#/rewards/wallet/storeSheet'
import { syncWallet, useWalletStore } from '#/rewards/walletStore'
import { clearAlert, currentAlert } from '#/ui/kit/notices/alertStore'
import { pressAtOnce, pressIfThere } from '#/ui/kit/taps/pressAtOnce.testing'
import { claimStandIn } from '../../dev/server/claimStandIn'
import { syncCup, syncCups } from './competitionApi'
import { useCompetitions } from './competitionsStore'
import { CupScreen } from './cups/CupScreen'
import { useCupStore } from './cups/cupStore'
import { LeagueRulesSheet } from './leagues/LeagueRulesSheet'
import type { LeagueSettlement } from './leagues/league'
import { useLeagueStore } from './leagues/leagueStore'
import { SeasonResultSheet } from './leagues/SeasonResultSheet'
import { ChallengesScreen } from './paths/ChallengesScreen'
import { RankHistoryList } from './ranking/RankHistoryList'
import { RankingScreen } from './ranking/RankingScreen'
import { syncCompetitions } from './syncCompetitions'
import { TournamentsScreen } from './TournamentsScreen'
import { CupLeaders } from './widgets/CupLeaders'
import '#/ui/theme.css'

const { signIn, script } = claimStandIn({ town: true })

// Troubles end before the sign-in, so that one left over from the previous test, such as one with
// `times: 99`, can't meet the requests of the next test.
beforeEach(async () => {
  setLocale('en')
  await script('endTroubles')
  await signIn()
})

/**
 * Prints the path for any route other than the two cup routes, so leaving the cup screen still
 * renders something.
 */
const Place = () => <output>{useLocation().pathname}</output>
/**
 * `/cup` gives the screen no id and leaves the choice of cup to it, while `/cup/old` asks for the
 * cup with the id `old`.
 */
const renderScreen = (path = '/cup') =>
  render(
    <MemoryRouter initialEntries={[path]}>
      <Routes>
        <Route path="/cup" element={<CupScreen />} />
        <Route path="/cup/old" element={<CupScreen id="old" />} />
        <Route path="*" element={<Place />} />
      </Routes>
    </MemoryRouter>,
  )
const button = (name: string | RegExp) => page.getByRole('button', { name })
/**
 * Takes the first cup in the store that hasn't ended, even if it hasn't started yet. The cups must
 * be loaded before the call: with `cups` still null, the result is undefined despite the `!`.
 */
const shownCup = () => Object.values(useCompetitions.getState().cups ?? {}).find(({ endsAt }) => endsAt > Date.now())!

test('entering a running cup twice costs the price once', async () => {
  await syncWallet()
  // Read after the sync, because the store starts with 0 coins and the final comparison needs the
  // server's balance.
  const { coins } = useWalletStore.getState()
  // The three failures must be used up by the time the second press is answered, since that press
  // is expected to succeed.
  await script('trouble', { on: 'POST /cups/:id/enter', status: 503, times: 3 })
  await renderScreen()
  await expect.element(button('Enter')).toBeEnabled()
  await button('Enter').click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('you only pay once')
  await button('Enter').click()
  await expect.element(button('Play · 8 left')).toBeEnabled()
  // Two presses may lower the balance by 150 once, not by 300. The new balance can arrive later
  // than the new button text, hence the wait.
  await vi.waitFor(() => expect(useWalletStore.getState().coins).toBe(coins - 150))
})

test('an entry that may already be paid can be repeated with any balance', async () => {
  await renderScreen()
  await expect.element(button('Enter')).toBeEnabled()
  // With the list of cups failing too, the app can't find out from it whether the first entry went
  // through.
  await script('trouble', { on: 'GET /cups', status: 503, times: 99 })
  await script('trouble', { on: 'POST /cups/:id/enter', status: 503, times: 3 })
  await button('Enter').click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('you only pay once')
  // A balance of 0 would normally be too low for the price of 150. Here the entry may already be
  // paid, so the second press must reach the server anyway.
  await script('trouble', { on: 'GET /me/wallet', status: 200, body: { coins: 0, diamonds: 1 }, times: 99 })
  await syncWallet.runAgain()
  await button('Enter').click()
  await expect.element(button('Play · 8 left')).toBeEnabled()
  expect(useStoreSheet.getState().open).toBe(false)
})

test('while no cup is running, the next one is shown instead of a finished one', async () => {
  await syncCompetitions()
  const over = Date.now() - DAY
  // Moves the evening cups into the past: they started 25 hours ago and ended 24 hours ago. Cups
  // of other kinds keep their times, so the weekly one is left to be shown.
  useCompetitions.setState(({ cups }) => ({
    cups: Object.fromEntries(
      Object.values(cups!).map((cup) => [cup.id, cup.kind === 'evening' ? { ...cup, startsAt: over - HOUR, endsAt: over } : cup]),
    ),
  }))
  await renderScreen()
  await expect.element(page.getByRole('heading', { name: 'Weekly quiz cup' })).toBeVisible()
})

test('before the balance has loaded, the user isn’t told that coins are missing', async () => {
  // Makes sure of the starting point: this 0 is the store's initial value and not a balance from
  // the server.
  expect(useWalletStore.getState().coins).toBe(0)
  await renderScreen()
  await expect.element(button('Enter')).toBeEnabled()
  await button('Enter').click()
  await expect.element(button('Play · 8 left')).toBeEnabled()
  expect(useStoreSheet.getState().open).toBe(false)
})

test('a user with too few coins is told how many are missing, unless they have got more on another phone', async () => {
  // The longest time that the app waits for the server's balances.
  withoutTimeout(4000)
  await renderScreen()
  await expect.element(button('Enter')).toBeEnabled()
  // The store and the server both say 20 here, so asking the server again can't make up the
  // difference.
  useWalletStore.setState({ coins: 20 })
  await script('trouble', { on: 'GET /me/wallet', status: 200, body: { coins: 20, diamonds: 0, gold_until: null }, times: 99 })
  await button('Enter').click()
  // The missing amount is the price less the balance: 150 − 20 = 130.
  await expect.poll(useStoreSheet.getState).toMatchObject({ open: true, tab: 'coin', reason: { kind: 'short', need: 130 } })
  // A refused entry must leave no trace in the store, or the screen would offer matches that
  // weren't paid for.
  expect(useCupStore.getState().entries).toEqual({})
  useStoreSheet.getState().hide()
  // The server gives its own balance again while the store may still hold 20. The next press
  // succeeds only if the app doesn't refuse on the strength of the old number.
  await script('endTroubles')
  await button('Enter').click()
  await expect.element(button('Play · 8 left')).toBeEnabled()
  expect(useStoreSheet.getState().open).toBe(false)
})

test('a prize under review can be appealed', async () => {
  await renderScreen()
  await expect.element(button('Enter')).toBeEnabled()
  // Puts the held entry into the store alone. The server knows nothing of it, which is why the
  // appeal below can't succeed.
  useCupStore.getState().put({ cupId: shownCup().id, joinedAt: 1, matches: [], state: 'held', prize: 60, rank: 2 })
  await button('Write to us').click()
  // Twelve characters with the spaces but nine without them, one short of the minimum of ten. The
  // button stays disabled only if the text is trimmed before it is measured.
  await page.getByRole('textbox').fill('  Too short ')
  await expect.element(button('Send')).toBeDisabled()
  await page.getByRole('textbox').fill('I just read quickly')
  await button('Send').click()
  // This prize doesn't exist on the server.
  await expect.element(page.getByText('It may not have arrived. Try again.')).toBeVisible()
  // The text has to survive the failure, so that the user can send it again without retyping it.
  await expect.element(page.getByRole('textbox')).toHaveValue('I just read quickly')
})

test('a user who entered a cup and played no match has no rank', async () => {
  // The id is needed for the board below, whose only row must belong to the signed-in user.
  const id = Number(await signIn())
  // The entry claims rank 1 without a single match, so a screen that trusted `rank` alone would
  // show a first place.
  const entry = { cup_id: 'idle', state: 'closed', rank: 1, prize: 0, matches: [] }
  // Start and end are 1 and 2 milliseconds after the epoch, so the cup is long over.
  const cup = { id: 'idle', starts_at: 1, ends_at: 2, bands: [{ from: 1, to: 25, gems: 9 }], entry }
  await script('trouble', { on: 'GET /cups', status: 200, body: { data: [cup] }, times: 99 })
  const board = [{ user: { id, name: 'Sara' }, points: 0, matches: 0 }]
  await script('trouble', { on: 'GET /cups/:id', status: 200, body: { data: cup, board }, times: 99 })
  await renderScreen()
  await expect.element(page.getByText('You didn’t play in this cup')).toBeVisible()
  await expect.element(page.getByText('No results to show yet')).toBeVisible()
})

test('on a cup’s podium, users can’t open a sheet about themselves', async () => {
  const people = [await signIn(), '7'].map((id) => toPersonCached({ id: Number(id), name: `User ${id}` })!)
  await render(<CupLeaders people={people} onOpen={() => {}} />)
  // The locator must match exactly one element. If the user's own picture were a button as well,
  // this would fail for having two.
  await expect.element(page.getByRole('button')).toHaveTextContent('User 7')
})

test('an unreachable server isn’t shown as an empty list of cups', async () => {
  await script('trouble', { on: 'GET /cups', status: 503 })
  await renderScreen()
  await pressAtOnce(button('Try again'))
  await expect.element(button('Enter')).toBeEnabled()
})

test('a deleted cup is replaced by the running one, with a notice; one that can’t be loaded isn’t reported as deleted', async () => {
  // An alert left by an earlier test would break the check for null below.
  clearAlert()
  await script('trouble', { on: 'GET /cups/:id', status: 503 })
  await syncCompetitions()
  await renderScreen('/cup/old')
  await expect.element(button('Try again')).toBeVisible()
  // A failed request says nothing about whether the cup exists, so there is only the retry button
  // and no notice yet.
  expect(currentAlert()).toBeNull()
  await pressAtOnce(button('Try again'))
  await expect.element(button('Enter')).toBeEnabled()
  await expect.poll(currentAlert).toMatchObject({ title: 'This cup isn’t available' })
})

test('a finished cup is loaded again when the server announces its end', async () => {
  const me = await signIn()
  startRealtime()
  watchUserChannel(me)
  // Publishing before the subscription is ready could lose the event, and the wait at the end
  // would then time out.
  await new Promise<void>((ready) => onChannelReady(ready, `private-user.${me}`))
  followChanges()
  listenForNotifications()
  // Emptied so that any cups found afterwards must come from a load that the notification caused.
  useCompetitions.setState({ cups: null })
  const notification = { id: 7, type: 'cup.result', params: { rank: 2 }, at: Date.now(), seen: false }
  await script('publish', { channel: `private-user.${me}`, event: 'notification.new', data: { notification, unread: 1 } })
  await vi.waitFor(() => expect(useCompetitions.getState().cups).not.toBeNull())
})

test('opening a single cup by its link doesn’t count as loading the whole list', async () => {
  // Loads the list only to learn the id of a real cup. The store is then put back to its state
  // before the first response.
  await syncCups()
  const { id } = shownCup()
  useCompetitions.setState({ cups: null, cupsLost: null })
  // Now `cups` holds one cup and is no longer null, although the list itself was never received.
  // The tournaments screen must still report the failed list and offer a retry.
  await syncCup(id)
  await script('trouble', { on: 'GET /cups', status: 503 })
  await render(<TournamentsScreen />, { wrapper: MemoryRouter })
  await pressAtOnce(button('Try again'))
  await expect.element(button('Try again')).not.toBeInTheDocument()
})

// Each row gives a name for the test, a function that creates the screen, and the route that the
// screen must request a second time.
test.each([
  ['a cup', () => <CupScreen />, 'GET /cups/:id'],
  ['the tournaments', () => <TournamentsScreen />, 'GET /leagues'],
  ['the challenges', () => <ChallengesScreen />, 'GET /games/challenges'],
  ['a ranking', () => <RankingScreen />, 'GET /rankings/:game'],
  ['the history of a ranking', () => <RankHistoryList game="quiz" meant={null} />, 'GET /rankings/awards'],
])('%s that was left open is refreshed when the user returns', async (_, screen, on) => {
  await script('hold', { on })
  await render(<MemoryRouter>{screen()}</MemoryRouter>)
  // Waits for the screen's first request, which is then released. The route is held again before
  // the page pretends to become visible, so that the second request can be noticed as well.
  await script('held', { on })
  await script('letGo', { on })
  await script('hold', { on })
  // The page may still be reading the first response, and loads nothing until then.
  const back = setInterval(() => document.dispatchEvent(new Event('visibilitychange')), 100)
  // Without this, the timer would go on firing events during the tests that follow.
  onTestFinished(() => clearInterval(back))
  await script('held', { on })
  await script('letGo', { on })
})

test('the rules of a league name games that don’t count only to users with an account', async () => {
  await render(<LeagueRulesSheet tier="bronze" cut={{ promote: 7, relegate: 7, size: 30 }} open onClose={vi.fn()} />)
  const rule = page.getByText('given up before the first move')
  await expect.element(rule).toBeVisible()
  // Changes only the session while the sheet stays open, so the rule has to disappear without a
  // new render from the test.
  useTokenStore.setState({ has: false })
  await expect.element(rule).not.toBeInTheDocument()
})

test('the results of finished weeks are shown one after another, once each', async () => {
  const week: LeagueSettlement = {
    seasonId: 'quiz-1',
    game: 'quiz',
    rank: 2,
    from: 'bronze',
    to: 'silver',
    gems: 24,
    goldDays: 0,
    at: 1,
    seen: false,
  }
  // The second result inherits `to: 'silver'` but comes from gold, which turns the promotion into
  // a relegation with a different heading.
  useLeagueStore.setState({
    settled: { 'quiz-1': week, 'monch2-1': { ...week, seasonId: 'monch2-1', game: 'monch', rank: 26, from: 'gold', gems: 0 } },
  })
  await render(<SeasonResultSheet />)
  await expect.element(page.getByRole('heading', { name: 'Up to the Silver league!' })).toBeVisible()
  await expect.element(page.getByText('24 gems')).toBeVisible()
  // A double tap. On a busy machine, the browser's own second tap may come only after the next sheet has opened.
  pressIfThere(button('OK'))
  await pause(300)
  // The second tap must not close the relegation sheet, whose heading is expected right after it.
  pressIfThere(button('OK'))
  await expect.element(page.getByRole('heading', { name: 'Back to the Silver league' })).toBeVisible()
  await button('OK').click()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  // Both results have to be marked as seen, or they would be shown again.
  expect(Object.values(useLeagueStore.getState().settled).every(({ seen }) => seen)).toBe(true)
})
