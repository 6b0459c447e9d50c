import { expect, onTestFinished, test } from 'vitest'
import { mulberry32 } from '#/lib/mulberry32'
import { useBlocksStore } from '#/people/blocksStore'
import { samplePeople } from '#/people/samplePeople'
import { QUESTION_BANK } from '../rules/questionBank'
import { questionById } from '../rules/questionCache'
import { botAccuracy, botAnswer, pickBot, pickRound, swapQuestion } from './botPlayers'

const ids = QUESTION_BANK.map(({ id }) => id)

test('questions repeat only if fewer than six are new', () => {
  const fresh = ids.slice(-6)
  expect(pickRound(new Set(ids.slice(0, -6)), mulberry32(1)).sort()).toEqual([...fresh].sort())
  const round = pickRound(new Set(ids.slice(0, -5)), mulberry32(1))
  expect(new Set(round).size).toBe(6)
  expect(round.every((id) => fresh.includes(id))).toBe(false)
})

test('a skipped question is replaced by one of the same subject, or by any other if none is left', () => {
  const art = QUESTION_BANK.filter(({ category }) => category.en === 'Art').map(({ id }) => id)
  expect(questionById(swapQuestion(art[0]!, [art[0]!], Math.random)).category.en).toBe('Art')
  const other = swapQuestion(art[0]!, art, Math.random)
  expect(questionById(other).category.en).not.toBe('Art')
  expect(swapQuestion('q1', ids, Math.random)).toBe('q1')
})

test('built-in players are right about as often as intended, and always give the same answers', () => {
  for (const bot of samplePeople()) {
    const answers = ids.map((id) => botAnswer(bot, id))
    expect(answers).toEqual(ids.map((id) => botAnswer(bot, id)))
    const right = answers.filter(({ choice }, k) => choice === QUESTION_BANK[k]!.answer).length / ids.length
    expect(Math.abs(right - botAccuracy(bot))).toBeLessThan(0.15)
    expect(answers.every(({ ms }) => ms >= 1800 && ms <= 9500)).toBe(true)
  }
})

test('a blocked person is no opponent', () => {
  const [welcome, ...others] = samplePeople()
  useBlocksStore.setState({ ids: others.map(({ id }) => id) })
  onTestFinished(() => void useBlocksStore.setState({ ids: [] }))
  expect([pickBot(Math.random), pickBot(Math.random, 0, 0.1)]).toEqual([welcome, welcome])
})

test('the built-in opponent suits the user’s skill as well as possible', () => {
  const last = () => 0.999
  expect(botAccuracy(pickBot(last, 0.5))).toBeLessThanOrEqual(0.85)
  expect(pickBot(last, 0, 0.1)).toBe(samplePeople().toSorted((a, b) => a.match - b.match)[0])
})
