import { MemoryRouter } from 'react-router'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { announceMatch } from '#/games/platform/lobby/announceMatch'
import { createLobby } from '#/games/platform/lobby/lobby'
import { parseLobbyAddress } from '#/games/platform/lobby/lobbyAddress'
import { matchStatus } from '#/games/platform/lobby/waitedMatches'
import { parseMatch } from '#/games/platform/match/gameMatch'
import { navigateTo, setNavigator } from '#/notifications/navigateTo'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { MatchBegunSheet } from './MatchBegunSheet'

const { signIn } = claimStandIn()
beforeEach(() => signIn())

test('if the user’s search finds an opponent while they are asked about another match, they haven’t declined that match', async () => {
  await render(<MatchBegunSheet />, { wrapper: MemoryRouter })
  onTestFinished(createLobby({ game: 'football' }, parseLobbyAddress(''), 'entry', vi.fn()).open())
  announceMatch(parseMatch({ id: 71, game: 'chess' })!)
  await expect.element(page.getByRole('dialog')).toBeVisible()
  announceMatch(parseMatch({ id: 72, game: 'football' })!)
  expect([matchStatus(71), matchStatus(72)]).toEqual(['postponed', 'opening'])
})

test('a tap on a notice that leads to another page doesn’t decline the match', async () => {
  const { href } = location
  setNavigator((path) => history.pushState(null, '', path))
  onTestFinished(() => {
    setNavigator(null)
    history.replaceState(null, '', href)
  })
  await render(<MatchBegunSheet />, { wrapper: MemoryRouter })
  announceMatch(parseMatch({ id: 73, game: 'chess' })!)
  await expect.element(page.getByRole('dialog')).toBeVisible()
  navigateTo('/game', true)
  await Promise.resolve()
  expect(matchStatus(73)).toBe('asked')
  await userEvent.keyboard('{Escape}')
  await expect.poll(() => matchStatus(73)).toBe('listed')
})
