import { MemoryRouter } from 'react-router'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { announceMatch } from '#/games/platform/lobby/announceMatch'
import { createLobby } from '#/games/platform/lobby/lobby'
import { parseLobbyAddress } from '#/games/platform/lobby/lobbyAddress'
import { matchStatus } from '#/games/platform/lobby/waitedMatches'
import { parseMatch } from '#/games/platform/match/gameMatch'
import { takeStashedMatch } from '#/games/platform/match/stashedMatch'
import { navigateTo, setNavigator } from '#/notifications/navigateTo'
import { currentAlert } from '#/ui/kit/notices/alertStore'
import { pressAtOnce } from '#/ui/kit/taps/pressAtOnce.testing'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { MatchBegunSheet } from './MatchBegunSheet'

const { signIn, script } = claimStandIn()
beforeEach(async () => {
  await script('endTroubles')
  await signIn()
})

test('if the user’s search finds an opponent while they are asked about another match, they haven’t declined that match', async () => {
  await render(<MatchBegunSheet />, { wrapper: MemoryRouter })
  onTestFinished(createLobby({ game: 'football' }, parseLobbyAddress(''), 'entry', vi.fn()).open())
  announceMatch(parseMatch({ id: 71, game: 'chess' })!)
  await expect.element(page.getByRole('dialog')).toBeVisible()
  announceMatch(parseMatch({ id: 72, game: 'football' })!)
  expect([matchStatus(71), matchStatus(72)]).toEqual(['postponed', 'opening'])
})

test('a tap on a notice that leads to another page closes the question, but doesn’t decline the match', async () => {
  const { href } = location
  setNavigator((path) => history.pushState(null, '', path))
  onTestFinished(() => {
    setNavigator(null)
    history.replaceState(null, '', href)
  })
  await render(<MatchBegunSheet />, { wrapper: MemoryRouter })
  announceMatch(parseMatch({ id: 73, game: 'chess' })!)
  await expect.element(page.getByRole('dialog')).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.poll(() => matchStatus(73)).toBe('listed')
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  announceMatch(parseMatch({ id: 74, game: 'chess' })!)
  await expect.element(page.getByRole('dialog')).toBeVisible()
  navigateTo('/game', true)
  // Otherwise the sheet would cover the page, where the back button doesn't reach it.
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  expect(matchStatus(74)).toBe('opening')
})

test('a match that ends before the user answers closes the question, and they are told', async () => {
  const body = { data: { id: 76, game: 'chess', state: 'done' } }
  await script('trouble', { on: 'GET /games/matches/:id', status: 200, body, times: 9 })
  await render(<MatchBegunSheet />, { wrapper: MemoryRouter })
  announceMatch(parseMatch({ id: 76, game: 'chess' })!)
  await expect.element(page.getByRole('dialog')).toBeVisible()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  await expect.poll(() => currentAlert()?.title).toMatch(/is over$/)
})

test('a quiz opens as it is when the user joins, not as it was when they were asked', async () => {
  await render(<MatchBegunSheet />, { wrapper: MemoryRouter })
  announceMatch(parseMatch({ id: 75, game: 'quiz' })!)
  await pressAtOnce(page.getByRole('button', { name: 'Go to the game' }))
  await expect.poll(() => matchStatus(75)).toBe('opening')
  expect(takeStashedMatch(75)).toBeNull()
})
