import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { useSessionStore } from '#/core/session/sessionStore'
import { claimStandIn } from '../../../../dev/server/claimStandIn'
import { parseMatch } from '../../platform/match/gameMatch'
import { toChessMatchView } from './chessMatchState'
import { GameEnd } from './GameEnd'

const { signIn } = claimStandIn()

test.each([
  ['a friend’s table', '738201', ['New opponent', 'Play again', 'Back']],
  ['the search', undefined, ['Play again', 'Back']],
])('after a game from %s that was called off, the same opponent can be asked only if they were invited', async (_, code, buttons) => {
  setLocale('en')
  await loadTexts()
  await signIn()
  const me = Number(useSessionStore.getState().userId)
  const players = [me, me + 1].map((id, seat) => ({ seat, user: { id, name: `Player ${seat}` } }))
  const view = toChessMatchView(
    parseMatch({ id: 1, game: 'chess', state: 'void', players, code, board: { verdict: { result: '*', reason: 'aborted' } } })!,
  )
  const state = {
    phase: 'over',
    watching: false,
    view,
    moves: [],
    pending: null,
    version: 1,
    crowd: 0,
    notice: null,
    reviewPly: null,
    fresh: false,
  } as const
  await render(<GameEnd id={1} state={state} onReview={() => {}} onExit={() => {}} />, { wrapper: MemoryRouter })
  await expect.element(page.getByRole('button', { name: 'Play again' })).toBeVisible()
  expect(
    page
      .getByRole('dialog')
      .getByRole('button')
      .elements()
      .map(({ textContent }) => textContent),
  ).toEqual(buttons)
})
