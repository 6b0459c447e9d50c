import { fnv1a } from '#/lib/fnv1a'
import { mulberry32 } from '#/lib/mulberry32'
import type { Person } from '#/people/person'
import { DEMO_PERSONAS } from '#/people/samplePeople'
import { QUESTION_BANK } from './questionBank'
import { questionById } from './questionCache'

type Random = () => number

const QUESTIONS = 6
const pickOne = <Item>(list: readonly Item[], random: Random): Item | undefined => list[Math.floor(random() * list.length)]

/** The questions of a match without a server: those that the person hasn't had of late, as long as there are enough. */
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

/** Another question in place of one, of the same subject where that has any left. */
export function swapQuestion(id: string, usedIds: readonly string[], random: Random): string {
  const subject = questionById(id).category.fa
  const free = QUESTION_BANK.filter((question) => !usedIds.includes(question.id))
  const alike = free.filter(({ category }) => category.fa === subject)
  return pickOne(alike.length ? alike : free, random)?.id ?? id
}

/** Who plays where there is no server. */
export const HOUSE_PLAYERS: readonly Person[] = DEMO_PERSONAS

/** How often a house player is right. */
export const botAccuracy = ({ match }: Pick<Person, 'match'>): number => 0.45 + (match / 100) * 0.45

/** What a house player answers, and after how long: the same to the same question in every match. */
export function botAnswer(bot: Pick<Person, 'id' | 'match'>, questionId: string): { choice: number; ms: number } {
  const { answer } = questionById(questionId)
  const next = mulberry32(fnv1a(`${bot.id}:${questionId}`))
  if (next() < botAccuracy(bot)) return { choice: answer, ms: Math.round(1800 + next() * 5200) }
  const wrong = [0, 1, 2, 3].filter((choice) => choice !== answer)
  return { choice: pickOne(wrong, next)!, ms: Math.round(3400 + next() * 6100) }
}

/** A house player who is right about as often as `target`; anybody without one. */
export function pickBot(random: Random, target?: number, spread = 0.35): Person {
  if (target === undefined) return pickOne(HOUSE_PLAYERS, random)!
  const gap = (bot: Person) => Math.abs(botAccuracy(bot) - target)
  const near = HOUSE_PLAYERS.filter((bot) => gap(bot) <= spread)
  return pickOne(near, random) ?? HOUSE_PLAYERS.reduce((best, bot) => (gap(bot) < gap(best) ? bot : best))
}
