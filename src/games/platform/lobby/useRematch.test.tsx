import { MemoryRouter } from 'react-router'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { toPerson } from '#/people/person'
import { openPersonSheet, usePersonSheet } from '#/people/personSheetStore'
import { claimStandIn } from '../../../../dev/server/claimStandIn'
import { EndButtons } from '../end/EndButtons'
import { parseMatch } from '../match/gameMatch'
import { useGameInvitesSent } from '../rooms/invitesSentStore'
import { announceMatch } from './announceMatch'
import { INVITE_MS, REMATCH_MS } from './rematch'
import { useRematch } from './useRematch'

const { signIn, script } = claimStandIn()
const reza = toPerson({ id: 7, name: 'Reza' })
const End = () => <EndButtons {...useRematch({ game: 'chess', match: 1, others: [reza] })} />

beforeEach(async () => {
  setLocale('en')
  await loadTexts()
  await signIn()
})
afterEach(() => void vi.useRealTimers())

test('a user who has invited the opponent recently isn’t told that the opponent didn’t answer', async () => {
  useGameInvitesSent.setState({ sent: { 7: { personId: 7, game: 'chess', at: Date.now() } } })
  await script('trouble', { on: 'POST /games/invites', status: 429, body: { error: 'cooldown', retry_after: 3600 } })
  await render(<End />, { wrapper: MemoryRouter })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  await page.getByRole('button', { name: 'Play again' }).click()
  vi.advanceTimersByTime(INVITE_MS)
  await expect.element(page.getByRole('status')).toHaveTextContent('You can’t invite Reza again yet.')
  vi.advanceTimersByTime(REMATCH_MS)
  await expect.element(page.getByRole('status')).toHaveTextContent('once an hour')
})

test('when the next match begins, the opponent’s sheet closes, because it would cover the board', async () => {
  await render(<End />, { wrapper: MemoryRouter })
  await page.getByRole('button', { name: 'Play again' }).click()
  openPersonSheet(reza)
  announceMatch(parseMatch({ id: 2, game: 'chess', state: 'playing', players: [{ seat: 0, user: { id: 7, name: 'Reza' } }] })!)
  expect(usePersonSheet.getState().person).toBeNull()
})
