/*
 * Pins down how a quiz is scored and won, how the question cache merges repeated data, and when
 * weekly wins expire. Times are passed in as plain numbers, so no clock is involved.
 */
import { expect, test } from 'vitest'
import { questionById, registerQuestion, revealAnswer } from './questionCache'
import { isRightChoice, type Outcome, quizOutcome, rollWeek, tallyRun, weekWinsOf } from './quizRules'

const run = (right: number, assisted = 0) => ({ correct: right, assisted, ms: 0 })

// Help costs half a point: 4 right with 1 assisted scores 3.5 and loses to 4, while 3 with 1
// assisted scores 2.5 and beats 2.
test.each<[string, Outcome, ReturnType<typeof run>, ReturnType<typeof run>]>([
  ['a right answer with help counts half', 'lose', run(4, 1), run(4)],
  ['speed doesn’t decide the match', 'draw', { ...run(3), ms: 9 }, run(3)],
  ['more right answers win', 'win', run(3, 1), run(2)],
])('%s', (_, outcome, mine, theirs) => expect(quizOutcome(mine, theirs)).toBe(outcome))

test('an unanswered question uses up all of its time, and the codes for no answer are never right', () => {
  const { answer } = questionById('q1')
  const answers = [{ choice: answer, ms: 1000 }, null, { choice: -1, ms: 15_000 }]
  // The null entry is charged the full question time: 1000 + 15,000 + 15,000 = 31,000.
  expect(tallyRun(['q1', 'q2', 'q3'], answers, [true])).toEqual({ correct: 1, assisted: 1, ms: 31_000 })
  expect(isRightChoice('unheard', -1)).toBe(false)
})

test('a question from the server keeps its revealed answer and its author', () => {
  const choices = Array.from({ length: 6 }, (_, k) => ({ fa: `${k}`, en: `${k}` }))
  const sent = { id: 900, category: { fa: 'هنر', en: 'Art' }, text: { fa: 'چه؟', en: 'What?' }, choices }
  expect(registerQuestion({ ...sent, author: { id: 4, name: 'Sara' } })).toBe('900')
  expect(questionById('900')).toMatchObject({ answer: -1, choices: { length: 4 } })
  revealAnswer('900', 4)
  revealAnswer('900', 2)
  // Registering the question again, now without an author, must not wipe the revealed answer or
  // the known author.
  registerQuestion(sent)
  expect(questionById('900')).toMatchObject({ answer: 2, author: { id: 4, name: 'Sara' } })
})

test('wins count for seven days, starting with the first match', () => {
  const day = 86_400_000
  // Exactly seven days still belongs to the period, because the comparison is strict; one
  // millisecond later the count is 0.
  const week = rollWeek({ weekWins: 3, weekStart: 0 }, true, 7 * day)
  expect(week).toEqual({ weekWins: 4, weekStart: 0 })
  expect(weekWinsOf(week, 7 * day + 1)).toBe(0)
  expect(rollWeek(week, false, 8 * day)).toEqual({ weekWins: 0, weekStart: 8 * day })
})
