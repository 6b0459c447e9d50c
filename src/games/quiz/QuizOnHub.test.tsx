import { createMemoryRouter, RouterProvider } from 'react-router'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '#/ui/theme.css'
import { buildSettings } from '#/core/build/buildSettings'
import { setPerfMode } from '#/core/device/perfMode'
import { isChannelSubscribed, startRealtime, watchUserChannel } from '#/core/realtime/socket'
import { introTiming } from '#/core/rules/quizTiming'
import { storeTokens } from '#/core/session/tokens'
import { MINUTE } from '#/lib/time'
import { pressAtOnce } from '#/ui/kit/taps/pressAtOnce.testing'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { useHubSheet } from '../platform/hub/hubSheet'
import { fetchMatch } from '../platform/match/matchCalls'
import { matchChannel } from '../platform/match/transport'
import { createRoom } from '../platform/rooms/roomCalls'
import { QuizOnHub } from './QuizOnHub'
import { questionById, registerQuestion } from './rules/questionCache'
import { isAnswered, NO_ANSWER } from './rules/quizMatch'
import { useQuizStore } from './store/quizStore'

const { post, signIn } = claimStandIn({ town: true })
const quiz = () => useQuizStore.getState()
const TIMEOUT = { timeout: 60_000 }
// Questions never time out here, because a busy machine may need longer to answer.
const { answer } = quiz()
useQuizStore.setState({ answer: (choice) => choice === NO_ANSWER || answer(choice) })
const renderQuiz = async () => {
  const router = createMemoryRouter([{ path: '*', element: <QuizOnHub /> }], { initialEntries: ['/game'] })
  await render(<RouterProvider router={router} />)
  return router
}
/** Waits for the question of a round, and returns its id. */
async function nextQuestion(round: number): Promise<string> {
  await vi.waitFor(() => expect(quiz()).toMatchObject({ phase: 'playing', match: { round, revealing: false } }), TIMEOUT)
  await vi.waitFor(() => expect(quiz().match!.questionIds[round]).not.toBe(''), TIMEOUT)
  return quiz().match!.questionIds[round]!
}
const pickChoice = async (id: string, choice: number) => {
  const { choices } = questionById(id)
  const name = document.documentElement.lang === 'en' ? choices[choice]!.en : choices[choice]!.fa
  await page.getByRole('button', { name, exact: true }).click()
}

beforeEach(async () => {
  setPerfMode('lite')
  quiz().quit()
  await storeTokens(null)
})

test('a match against a built-in player can be played to its end, and its six questions reviewed', async () => {
  await renderQuiz()
  quiz().start()
  await pressAtOnce(page.getByRole('button', { name: /^(آماده‌ام|Ready)/ }))
  for (let round = 0; round < 6; round++) {
    const id = await nextQuestion(round)
    await pickChoice(id, questionById(id).answer)
  }
  await expect.element(page.getByRole('heading', { name: /^(بردید|You won|مساوی|Draw)$/ }), TIMEOUT).toBeVisible()
  await page.getByRole('button', { name: /^(مرور سؤال‌ها|Review the questions)$/ }).click()
  await expect
    .element(
      page
        .getByRole('dialog', { name: /^(مرور سؤال‌ها|Review the questions)$/ })
        .getByRole('listitem')
        .nth(5),
    )
    .toBeVisible()
})

test('two questions can be answered by keyboard, and screen readers announce each question and result', async () => {
  await renderQuiz()
  quiz().start()
  // The quiz covers a page that had the focus.
  await expect.poll(() => document.activeElement?.tagName).toBe('H1')
  quiz().opponentFound()
  quiz().setReady()
  quiz().beginPlay()
  // On a busy machine, the screen may have moved on before the test looks, so all texts are recorded.
  const spoken: string[] = []
  const listener = new MutationObserver(() => {
    for (const { textContent } of document.querySelectorAll('[role=status]')) if (textContent !== spoken.at(-1)) spoken.push(textContent)
  })
  listener.observe(document.body, { childList: true, subtree: true, characterData: true })
  onTestFinished(() => listener.disconnect())
  const words = (text: { fa: string; en: string }) => (document.documentElement.lang === 'en' ? text.en : text.fa)
  const focused = () => document.activeElement?.textContent
  for (const round of [0, 1]) {
    const { text, choices, answer } = questionById(await nextQuestion(round))
    await expect.poll(() => spoken).toContainEqual(expect.stringContaining(words(text)))
    // For the first question the focus starts at the top of the page, then at the previous answer.
    while (focused() !== words(choices[answer]!)) await userEvent.keyboard('{Tab}')
    await userEvent.keyboard('{Enter}')
    const verdict = `${words({ fa: 'درست', en: 'Right' })}: ${words(choices[answer]!)}`
    await expect.poll(() => spoken.map((line) => line.slice(0, verdict.length))).toContain(verdict)
  }
  await nextQuestion(2)
  await expect.poll(focused).toBe(words(questionById(quiz().match!.questionIds[2]!).choices[0]!))
})

const LONG_QUESTION = {
  id: 'long',
  text: { en: 'Which poet wrote the best-known Layla and Majnun, in the twelfth century?' },
  choices: [{ en: 'Antoine de Saint-Exupéry' }, { en: 'Jules Verne' }, { en: 'Fyodor Mikhailovich Dostoevsky' }, { en: 'Albert Camus' }],
}
const boxOf = (element: Element) => element.getBoundingClientRect()
test.each([
  ['a small phone', 360, 568, false],
  ['a split screen', 360, 395, true],
  ['a phone on its side', 640, 360, false],
])('on %s, nothing covers the question, the answers or the lifelines', async (_, width, height, scrolls) => {
  const before = [innerWidth, innerHeight] as const
  await page.viewport(width, height)
  onTestFinished(() => page.viewport(...before))
  await renderQuiz()
  quiz().start()
  quiz().opponentFound()
  quiz().setReady()
  quiz().beginPlay()
  useQuizStore.setState({ match: { ...quiz().match!, questionIds: Array(6).fill(registerQuestion(LONG_QUESTION)) } })
  const question = page.getByRole('heading', { name: LONG_QUESTION.text.en })
  await expect.element(question).toBeVisible()

  const answers = () => [...document.querySelectorAll('.quiz-card:not([inert]) .quiz-answers > button')]
  const isFree = (element: Element) => {
    const { x, y, width, height } = boxOf(element)
    return [4, height / 2, height - 4].every((down) => element.contains(document.elementFromPoint(x + width / 2, y + down)))
  }
  await expect.poll(() => answers().map(isFree)).toEqual([true, true, true, true])
  expect(boxOf(document.querySelector('.quiz-clock')!).bottom).toBeLessThan(boxOf(question.element()).top)
  for (const lifeline of document.querySelectorAll('.quiz-lifeline')) {
    if (scrolls) lifeline.scrollIntoView()
    expect(isFree(lifeline)).toBe(true)
  }
})

test('no answer can be reached before its question is visible', async () => {
  // Keeps the screen at the moment before the first question.
  const { beginPlay } = quiz()
  useQuizStore.setState({ beginPlay: () => {} })
  onTestFinished(() => void useQuizStore.setState({ beginPlay }))
  await renderQuiz()
  quiz().start()
  quiz().opponentFound()
  quiz().setReady()
  const focusFirstAnswer = () => {
    expect(document.querySelector('.quiz-intro.is-parting')).not.toBeNull()
    const answer = document.querySelector<HTMLElement>('.quiz-answers > button')!
    answer.focus()
    return document.activeElement === answer
  }
  expect(await vi.waitFor(focusFirstAnswer, { ...TIMEOUT, interval: 10 })).toBe(false)
})

test('the first question waits while the user is asked whether to leave', async () => {
  await renderQuiz()
  quiz().start()
  quiz().opponentFound()
  // The intro lasts until the test ends it.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  quiz().setReady()
  await page.getByRole('button', { name: /^(بستن|Close)$/ }).click()
  const stay = page.getByRole('dialog').getByRole('button').first()
  await expect.element(stay).toBeVisible()
  vi.advanceTimersByTime(introTiming(620).total)
  await expect.poll(() => document.querySelector('.quiz-intro.is-parting')).not.toBeNull()
  expect(quiz().phase).toBe('intro')
  await stay.click()
  await nextQuestion(0)
})

test('against the computer, the next question waits while the app is in the background', async () => {
  let isHidden = false
  Object.defineProperty(document, 'hidden', { configurable: true, get: () => isHidden })
  onTestFinished(() => void Reflect.deleteProperty(document, 'hidden'))
  const setHidden = (value: boolean) => {
    isHidden = value
    document.dispatchEvent(new Event('visibilitychange'))
  }
  await renderQuiz()
  quiz().start()
  quiz().opponentFound()
  quiz().setReady()
  quiz().beginPlay()
  await nextQuestion(0)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  quiz().answer(0)
  await expect.poll(() => vi.getTimerCount()).toBeGreaterThan(0)
  setHidden(true)
  vi.advanceTimersByTime(MINUTE)
  expect(quiz().match).toMatchObject({ round: 0, revealing: true })
  setHidden(false)
  vi.advanceTimersByTime(MINUTE)
  expect(quiz().match).toMatchObject({ round: 1 })
})

test('a simulated user joins and plays along', async () => {
  await signIn()
  await renderQuiz()
  quiz().start()
  await vi.waitFor(() => expect(quiz().match?.id).toBeGreaterThan(0), TIMEOUT)
  quiz().opponentFound()
  quiz().setReady(true)
  quiz().beginPlay()
  for (let round = 0; round < 2; round++) await pickChoice(await nextQuestion(round), 0)
  await vi.waitFor(() => expect(isAnswered(quiz().match!.opponentRun[0]!)).toBe(true), TIMEOUT)
})

test('an opponent can send reactions although both play at different times', async () => {
  startRealtime()
  watchUserChannel(await signIn())
  const { room } = await createRoom('quiz')
  const { token } = await (await post('auth/guest', { device_id: crypto.randomUUID() })).json()
  const requestAsFriend = (path: string, json: object) => {
    const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` }
    return fetch(`${buildSettings.apiRoot}/games/${path}`, { method: 'POST', headers, body: JSON.stringify(json) })
  }
  const { match } = await (await requestAsFriend(`rooms/${room!.id}/join`, {})).json()
  await renderQuiz()
  quiz().adopt(Object.assign(await fetchMatch(match.id), { live: false }))
  quiz().opponentFound()
  await vi.waitFor(() => expect(isChannelSubscribed(matchChannel(match.id))).toBe(true), TIMEOUT)
  await requestAsFriend(`matches/${match.id}/react`, { emoji: 'wink' })
  await expect.poll(() => document.querySelector('.is-them .reaction-flight')).not.toBeNull()
})

test('leaving needs a confirmation, and opening another page ends the match', async () => {
  const router = await renderQuiz()
  quiz().start()
  quiz().opponentFound()
  quiz().setReady()
  quiz().beginPlay()
  await expect.element(page.getByRole('timer')).toBeVisible()
  await page.getByRole('button', { name: /^(بستن|Close)$/ }).click()
  await expect.element(page.getByRole('dialog', { name: /^(از بازی می‌روید؟|Leave the match\?)$/ })).toBeVisible()
  await router.navigate('/explore')
  await vi.waitFor(() => expect(quiz().phase).toBe('idle'))
  expect(useHubSheet.getState().sheet).toBeNull()
})
