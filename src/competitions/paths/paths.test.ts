import { beforeEach, expect, test, vi } from 'vitest'
import { storeTokens } from '#/core/session/tokens'
import { useBadgeStore } from '#/rewards/badges/badgeStore'
import { syncWallet, useWalletStore } from '#/rewards/walletStore'
import { setCount } from '../../../dev/server/routes/badges'
import { holdingsOf } from '../../../dev/server/routes/session'
import { standInForTests } from '../../../dev/server/standInForTests'
import { loadChallenges } from '../competitionApi'
import { CHALLENGE_PATHS, openSteps, pathById, pathForGame, pathProgress } from './challengePaths'
import { useChallengesStore } from './challengesStore'
import { claimStep } from './claimStep'

const server = standInForTests()
const quiz = pathById('quiz')!
const [play1] = quiz.steps

beforeEach(() => {
  useChallengesStore.setState(useChallengesStore.getInitialState(), true)
  useBadgeStore.setState(useBadgeStore.getInitialState(), true)
})

const claimed = () => Object.keys(useChallengesStore.getState().claimed)

test('claimable steps come first, then those closest to completion, then the path’s order', () => {
  const { rows, nextNode, finished } = pathProgress(pathById('ludo')!, {}, { 'ludo4.play': 2 })
  expect(openSteps(rows).map(({ step, at }) => `${step.id} ${at}`)).toEqual([
    ...['ludo.play1 1', 'ludo.play3 2', 'ludo.play10 2', 'ludo.play20 2'],
    ...['ludo.win1 0', 'ludo.win3 0', 'ludo.win5 0', 'ludo.back 0', 'ludo.win10 0', 'ludo.win25 0'],
  ])
  expect([nextNode?.id, finished]).toEqual(['ludo.win3', false])
  const all = Object.fromEntries(quiz.steps.map(({ id }) => [id, 1]))
  expect(pathProgress(quiz, all, {})).toMatchObject({ finished: true, nextNode: undefined, claimed: 10 })
})

test('every path has three milestones and pays the same gems', () => {
  for (const { steps } of CHALLENGE_PATHS) {
    const sum = (kind: string) =>
      steps.flatMap(({ reward }) => reward).reduce((total, { kind: paid, amount = 0 }) => total + (paid === kind ? amount : 0), 0)
    expect([steps.length, steps.filter(({ node }) => node).length, sum('gem')]).toEqual([10, 3, 48])
  }
  expect([pathForGame('monch2')?.id, pathForGame('monch')?.id, pathForGame('chess')]).toEqual(['ludo2', 'ludo', undefined])
})

test('a reward whose response was lost is given once', async () => {
  const me = await server.signIn()
  await syncWallet()
  setCount(server.standIn.world, me, 'quiz.play', 1)
  await loadChallenges()
  expect(useBadgeStore.getState().counts['quiz.play']).toBe(1)
  const { coins } = holdingsOf(me)
  const given = vi.fn()
  server.standIn.trouble({ on: 'POST /games/challenges/:id/claim', drop: 'after', times: 3 })
  expect(await claimStep(quiz, play1!, given)).toBe(true)
  expect(await claimStep(quiz, play1!, given)).toBe(true)
  expect(given).toHaveBeenCalledTimes(1)
  await vi.waitFor(() => expect(useWalletStore.getState().coins).toBe(coins + 50))
  expect(holdingsOf(me).coins).toBe(coins + 50)
  expect(claimed()).toEqual(['quiz.play1'])
})

test('an unfinished step pays nothing, and one claimed on another phone becomes claimed here', async () => {
  const me = await server.signIn()
  const given = vi.fn()
  expect(await claimStep(quiz, play1!, given)).toBe(false)
  setCount(server.standIn.world, me, 'quiz.play', 1)
  await claimStep(quiz, play1!, given)
  useChallengesStore.setState({ claimed: {} })
  expect(await claimStep(quiz, play1!, given)).toBe(true)
  expect(given).toHaveBeenCalledTimes(1)
  await vi.waitFor(() => expect(claimed()).toEqual(['quiz.play1']))
})

test('games that only the phone has counted aren’t rewarded', async () => {
  await server.signIn()
  useBadgeStore.getState().setAt('quiz.play', 3)
  await loadChallenges()
  const { rows } = pathProgress(quiz, {}, useBadgeStore.getState().counts)
  expect(rows.filter(({ state }) => state === 'ready')).toEqual([])
})

test('a response to an earlier request doesn’t undo a claim', async () => {
  setCount(server.standIn.world, await server.signIn(), 'quiz.play', 1)
  const letGo = server.standIn.hold('GET /games/challenges')
  const onItsWay = loadChallenges()
  await letGo.reached
  expect(await claimStep(quiz, play1!, () => {})).toBe(true)
  letGo()
  await onItsWay
  expect(claimed()).toEqual([play1!.id])
})

test('without an account, the phone pays the reward, and the last step counts for the path’s badge', async () => {
  await storeTokens()
  useWalletStore.setState({ coins: 0, diamonds: 0 })
  const last = quiz.steps.at(-1)!
  for (let tap = 0; tap < 2; tap++) await claimStep(quiz, last, () => {})
  expect(useWalletStore.getState()).toMatchObject({ coins: 400, diamonds: 24 })
  expect(useBadgeStore.getState().counts['path.quiz']).toBe(1)
})

test('an empty response pays nothing', async () => {
  await server.signIn()
  server.standIn.trouble({ on: 'POST /games/challenges/:id/claim', status: 200, body: {}, times: 3 })
  expect(await claimStep(quiz, play1!, () => {})).toBe(false)
  expect(claimed()).toEqual([])
})

test('a double tap claims once', async () => {
  const me = await server.signIn()
  const last = quiz.steps.at(-1)!
  setCount(server.standIn.world, me, last.metric, last.target)
  const given = vi.fn()
  expect(await Promise.all([claimStep(quiz, last, given), claimStep(quiz, last, given)])).toEqual([true, true])
  expect([given.mock.calls.length, useBadgeStore.getState().counts['path.quiz']]).toEqual([1, 1])
})
