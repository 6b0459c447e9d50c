import { afterEach, expect, test, vi } from 'vitest'
import { samplePeople } from '#/people/samplePeople'
import { applyAnswerReply, applyRound, mergeResultAnswers, newQuizMatch, parseRound, revealTime } from './quizMatch'
import { tallyRun } from './quizRules'

afterEach(() => void vi.useRealTimers())

const match = newQuizMatch(samplePeople()[0]!, { id: 7, live: true })
const NOW = 1_700_000_000_000
const sent = (round: number, ends_at = NOW + 15_000) => ({ round, question: { id: 900 + round }, ends_at })
const applyAnswer = (choice: number, lag: number, next?: object) =>
  applyAnswerReply(applyRound(match, parseRound(sent(0))!), { question_id: 900, answer: 2, round: 0, choice, ms: 3000, next }, lag)!

test.each([
  ['new', NOW + 15_000, 15_000],
  ['the same as before, with time left', NOW + 4000, 4000],
  ['the same as before, after its time was up', NOW - 2000, 1000],
  ['without an end time', 0, 15_000],
])('a question from the server is open and its clock runs: %s', (_, ends_at, left) => {
  vi.useFakeTimers({ now: NOW, toFake: ['Date'] })
  const before = { ...match, mine: match.mine.with(0, { choice: -1, ms: 15_000 }), revealing: true }
  const after = applyRound(before, parseRound(sent(0, ends_at))!)
  expect(after).toMatchObject({ questionIds: { 0: '900' }, mine: { 0: null }, revealing: false, endsAt: NOW + left })
})

test.each([null, {}, '<html>', { round: 0 }])('%j isn’t a valid response to an answer', (reply) => {
  expect(applyAnswerReply(match, reply, 0)).toBeNull()
})

test.each([
  ['at once', 2, 0, 650],
  ['after a short delay', 2, 200, 450],
  ['late', 2, 1100, 325],
  ['late and the answer was wrong', 0, 400, 750],
])('if the response arrives %s, the next question is still visible for as long as its time counts', (_, choice, lag, hold) => {
  expect(revealTime(applyAnswer(choice, lag, sent(1)))).toBe(hold)
  // If the next question still has to be requested, its clock starts only then.
  expect(revealTime(applyAnswer(choice, lag))).toBe(choice === 2 ? 650 : 1150)
})

test('answers given on another phone count at the end, even though their questions were never shown here', () => {
  const answers = [true, false, true].map((ok) => ({ c: 1, ms: 2000, ok }))
  const players = [samplePeople()[0]!.id, 0].map((user_id) => ({ user_id, coins: 0, xp: 0, answers }))
  const ended = mergeResultAnswers({ ...match, result: { players, void: false } })
  for (const run of [ended.mine, ended.opponentRun]) expect(tallyRun(ended.questionIds, run).correct).toBe(2)
})
