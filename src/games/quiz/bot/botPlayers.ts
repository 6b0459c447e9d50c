import { sampleNumber } from '#/core/net/request/sampleIds'
import { fnv1a } from '#/lib/fnv1a'
import { mulberry32 } from '#/lib/mulberry32'
import { isBlocked } from '#/people/blocked'
import type { Person } from '#/people/person'
import { samplePeople } from '#/people/samplePeople'
import { QUESTION_BANK } from '../rules/questionBank'
import { questionById } from '../rules/questionCache'

type Random = () => number

const QUESTIONS = 6
const pickOne = <Item>(list: readonly Item[], random: Random): Item | undefined => list[Math.floor(random() * list.length)]

/** The questions of a match without a server. Questions that the user has seen recently are left out, if there are enough others. */
export function pickRound(seenIds: ReadonlySet<string>, random: Random): string[] {
  const ids = QUESTION_BANK.map(({ id }) => id)
  const unseen = ids.filter((id) => !seenIds.has(id))
  const pool = unseen.length >= QUESTIONS ? unseen : ids
  for (let i = pool.length - 1; i > 0; i--) {
    const j = Math.floor(random() * (i + 1))
    ;[pool[i], pool[j]] = [pool[j]!, pool[i]!]
  }
  return pool.slice(0, QUESTIONS)
}

/** A replacement for a question, from the same subject if any is left. */
export function swapQuestion(id: string, usedIds: readonly string[], random: Random): string {
  const subject = questionById(id).category.fa
  const free = QUESTION_BANK.filter((question) => !usedIds.includes(question.id))
  const alike = free.filter(({ category }) => category.fa === subject)
  return pickOne(alike.length ? alike : free, random)?.id ?? id
}

/** How often a built-in player is right, from 0 to 1. */
export const botAccuracy = ({ match }: Pick<Person, 'match'>): number => 0.45 + (match / 100) * 0.45

/** The answer of a built-in player, and how long it takes. The same question gets the same answer in every match. */
export function botAnswer(bot: Pick<Person, 'id' | 'match'>, questionId: string): { choice: number; ms: number } {
  const { answer } = questionById(questionId)
  const nextRandom = mulberry32(fnv1a(`${sampleNumber(bot.id)}:${questionId}`))
  if (nextRandom() < botAccuracy(bot)) return { choice: answer, ms: Math.round(1800 + nextRandom() * 5200) }
  const wrong = [0, 1, 2, 3].filter((choice) => choice !== answer)
  return { choice: pickOne(wrong, nextRandom)!, ms: Math.round(3400 + nextRandom() * 6100) }
}

/** A built-in player who is right about as often as `target`. Without a target, any of them, except for those whom the user has blocked. */
export function pickBot(random: Random, target?: number, spread = 0.35): Person {
  const everybody = samplePeople()
  const welcome = everybody.filter(({ id }) => !isBlocked(id))
  const players = welcome.length ? welcome : everybody
  if (target === undefined) return pickOne(players, random)!
  const accuracyGap = (bot: Person) => Math.abs(botAccuracy(bot) - target)
  const near = players.filter((bot) => accuracyGap(bot) <= spread)
  return pickOne(near, random) ?? players.reduce((best, bot) => (accuracyGap(bot) < accuracyGap(best) ? bot : best))
}
