import { MemoryRouter, type NavigateFunction, useLocation } from 'react-router'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { useAccountStore } from '#/core/access/accountStore'
import { useSanctionSheet } from '#/core/access/sanctionSheet'
import { GAME_SCREENS } from '#/games/platform/games'
import { newQuizMatch } from '#/games/quiz/rules/quizMatch'
import { useQuizStore } from '#/games/quiz/store/quizStore'
import { EMPTY_PERSON } from '#/people/person'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { GameGate } from './GameGate'

claimStandIn()

let navigate: NavigateFunction
function Way() {
  'use no memo' // It assigns variables of the test.
  navigate = useNavigate()
  return <output>{useLocation().pathname}</output>
}

test('a user who is banned from playing is taken out of every game, and told once each time', async () => {
  let shownCount = 0
  useSanctionSheet.subscribe(({ sanction }) => sanction && shownCount++)
  await render(
    <MemoryRouter initialEntries={['/game']}>
      <GameGate />
      <Way />
    </MemoryRouter>,
  )
  await navigate('/chess')
  await expect.element(page.getByText('/chess')).toBeVisible()
  useAccountStore.setState({ sanctions: [{ id: 3, scope: 'game', reason: 'cheating', startsAt: 1, endsAt: null }] })
  await expect.element(page.getByText('/game')).toBeVisible()
  expect(shownCount).toBe(1)

  let times = 1
  for (const path of Object.keys(GAME_SCREENS)) {
    await navigate(path)
    await expect.poll(() => shownCount).toBe(++times)
    await expect.element(page.getByText('/game')).toBeVisible()
  }

  // A match goes on, also after a restart of the app, but no other begins after it.
  await navigate('/chess?match=7')
  await expect.element(page.getByText('/chess')).toBeVisible()
  expect(shownCount).toBe(times)
  await navigate('/chess/lobby?again=1')
  await expect.element(page.getByText('/game')).toBeVisible()
  expect(shownCount).toBe(++times)

  // A quiz that has begun goes on, too, when the user opens it again.
  useQuizStore.setState({ phase: 'ready', match: newQuizMatch(EMPTY_PERSON, { id: 7 }) })
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect([useQuizStore.getState().phase, shownCount]).toEqual(['ready', times])
  useQuizStore.setState({ phase: 'idle', match: null })

  useQuizStore.getState().start()
  await expect.poll(() => useQuizStore.getState().phase).toBe('idle')
  expect(shownCount).toBe(times + 1)
})
