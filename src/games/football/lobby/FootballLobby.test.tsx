import { MemoryRouter, Route, Routes, useLocation } from 'react-router'
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { serverNow } from '#/core/clock/serverClock'
import { setLocale } from '#/core/i18n/locale'
import { isChannelSubscribed, startRealtime, watchUserChannel } from '#/core/realtime/socket'
import { HOUR } from '#/lib/time'
import '#/ui/theme.css'
import { MatchBegunSheet } from '#/games/tab/MatchBegunSheet'
import { claimStandIn } from '../../../../dev/server/claimStandIn'
import { signInFriend } from '../../../../dev/server/signInFriend'
import { watchForMatches } from '../../platform/lobby/announceMatch'
import { parseMatch } from '../../platform/match/gameMatch'
import { takeStashedMatch } from '../../platform/match/stashedMatch'
import { userChannel } from '../../platform/match/transport'
import { createRoom } from '../../platform/rooms/roomCalls'
import { useFootballStore } from '../footballStore'
import { FootballLobby } from './FootballLobby'
import { FootballVsOverlay } from './FootballVsOverlay'

const { signIn, script } = claimStandIn()
setLocale('en')

beforeAll(() => {
  startRealtime()
  watchForMatches()
})
beforeEach(async () => {
  useFootballStore.setState(useFootballStore.getInitialState())
  takeStashedMatch()
  watchUserChannel(await signIn())
  await vi.waitFor(() => expect(isChannelSubscribed(userChannel())).toBe(true))
})

const Where = () => {
  const { pathname, search } = useLocation()
  return <output>{pathname + search}</output>
}
const renderLobby = (path: string) =>
  render(
    <MemoryRouter initialEntries={[path]}>
      <div style={{ position: 'relative', height: 720, width: 360 }}>
        <Routes>
          <Route path="/football/lobby" element={<FootballLobby />} />
          <Route path="*" element={<Where />} />
        </Routes>
        <MatchBegunSheet />
      </div>
    </MemoryRouter>,
  )
const button = (name: string | RegExp) => page.getByRole('button', { name })

test('a new user is offered practice, then finds a waiting opponent, and both get the same match', async () => {
  const requestAsFriend = await signInFriend()
  await renderLobby('/football/lobby')
  await expect.element(page.getByText('Getting the pitch ready')).not.toBeInTheDocument()
  await button(/^Play now/).click()
  await button('Straight to the match').click()
  const { id } = await vi.waitFor(async () => {
    const { data } = await requestAsFriend('/games/football/queue', {})
    expect(data).toBeDefined()
    return data
  })
  await expect.element(page.getByText(`/football?match=${id}`)).toBeVisible()
  expect(takeStashedMatch()).toMatchObject({ id, game: 'football' })
})

test('the search says that it can’t continue while the length of the match can’t be saved', async () => {
  await renderLobby('/football/lobby')
  await expect.element(page.getByText('Getting the pitch ready')).not.toBeInTheDocument()
  await script('trouble', { on: 'PUT /games/football/loadout', status: 503, times: 99 })
  useFootballStore.setState({ minutes: 5, practiceOffered: true })
  onTestFinished(() => void script('endTroubles'))
  await button(/^Play now/).click()
  await expect.element(page.getByText(/^We can’t search right now/)).toBeVisible()
})

test('while a cup is judged, its standings can be opened', async () => {
  const cup = { id: 'over', game: 'football', starts_at: serverNow() - 2 * HOUR, ends_at: serverNow() - HOUR }
  await script('trouble', { on: 'GET /cups', status: 200, body: { data: [cup] } })
  await renderLobby('/football/lobby')
  await expect.element(page.getByText('Getting the pitch ready')).not.toBeInTheDocument()
  await page.getByText('Cups', { exact: true }).click()
  await button('Standings').click()
  await expect.element(page.getByText('/cup/over')).toBeVisible()
})

test('a friend joins with the ticket’s code, even after the user has closed the ticket', async () => {
  const requestAsFriend = await signInFriend()
  await renderLobby('/football/lobby')
  await expect.element(page.getByText('Getting the pitch ready')).not.toBeInTheDocument()
  await button(/^Play a friend/).click()
  const code = page.getByText(/^\d{6}$/)
  await expect.element(code).toBeVisible()
  const { data } = await requestAsFriend(`/games/rooms/code/${code.element().textContent}`)
  await userEvent.keyboard('{Escape}')
  await expect.element(button(/^Table \d{6}/)).toBeVisible()
  const { match } = await requestAsFriend(`/games/rooms/${data.id}/join`, {})
  await expect.element(page.getByText(`/football?match=${match.id}`)).toBeVisible()
})

test('the length of the match can’t be changed while a friend’s table waits, even during a search', async () => {
  useFootballStore.setState({ practiceOffered: true })
  await createRoom('football', null, true)
  await renderLobby('/football/lobby')
  await expect.element(page.getByText('Getting the pitch ready')).not.toBeInTheDocument()
  await button(/^Play now/).click()
  await button('Minimise').click()
  await expect.element(button(/^Looking for an opponent/)).toBeVisible()
  await expect.element(button(/^Length/)).toBeDisabled()
})

test('the invitation to a match disappears when the friend leaves it', async () => {
  const requestAsFriend = await signInFriend()
  const { id } = (await createRoom('football', null, true)).room!
  await renderLobby('/football/practice')
  const { match } = await requestAsFriend(`/games/rooms/${id}/join`, {})
  await expect.element(button('Go to the game')).toBeVisible()
  await requestAsFriend(`/games/football/matches/${match.id}/leave`, {})
  await expect.element(button('Go to the game')).not.toBeInTheDocument()
})

test('if a friend joins while the user is elsewhere, a sheet leads to the match', async () => {
  const requestAsFriend = await signInFriend()
  const { id } = (await createRoom('football', null, true)).room!
  await renderLobby('/football/practice')
  const { match } = await requestAsFriend(`/games/rooms/${id}/join`, {})
  await button('Go to the game').click()
  await expect.element(page.getByText(`/football?match=${match.id}`)).toBeVisible()
  expect(takeStashedMatch()).toMatchObject({ id: match.id })
})

test('the countdown also shows for a match that has just begun, but not for one that the user returns to', async () => {
  const onDone = vi.fn()
  const renderOverlay = (started_at: number) => {
    const match = parseMatch({ id: 7, game: 'football', started_at })!
    return render(<FootballVsOverlay match={match} myId={null} drawn={false} onDone={onDone} />)
  }
  await renderOverlay(serverNow() - 60_000)
  await vi.waitFor(() => expect(onDone).toHaveBeenCalledOnce())
  expect(page.getByRole('dialog').query()).toBeNull()
  await renderOverlay(serverNow())
  await expect.element(page.getByRole('dialog')).toBeVisible()
})
