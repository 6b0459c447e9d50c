import type { Bilingual } from '#/core/i18n/locale'
import { fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import { QUESTION_BANK } from './questionBank'
import type { QuizQuestion } from './quizQuestion'

const NOTHING: Bilingual = { fa: '', en: '' }

/** Shown while a question hasn't arrived. */
export const BLANK_QUESTION: QuizQuestion = {
  id: '',
  category: NOTHING,
  text: NOTHING,
  choices: [NOTHING, NOTHING, NOTHING, NOTHING],
  answer: -1,
}

/** Every question of this run, from the app and from the server, so that a finished match can still be reviewed. */
const known = new Map(QUESTION_BANK.map((question) => [question.id, question]))

export const questionById = (id: string): QuizQuestion => known.get(id) ?? BLANK_QUESTION

function bilingualOf(value: unknown): Bilingual {
  const { fa, en } = fieldsOf(value)
  return { fa: textOf(fa) ?? textOf(en) ?? '', en: textOf(en) ?? textOf(fa) ?? '' }
}

/** Stores a question from the server, which comes without its answer. Returns its id. */
export function registerQuestion(sent: unknown): string {
  const { id, category, text, choices, author } = fieldsOf(sent)
  const key = String(id)
  const before = known.get(key)
  const [a = NOTHING, b = NOTHING, c = NOTHING, d = NOTHING] = optionalList(choices, 'object').map(bilingualOf)
  const { id: authorId, name } = fieldsOf(author)
  known.set(key, {
    id: key,
    category: bilingualOf(category),
    text: bilingualOf(text),
    choices: [a, b, c, d],
    answer: before?.answer ?? -1,
    author: textOf(name) ? { id: numberOf(authorId), name: textOf(name)! } : (before?.author ?? null),
  })
  return key
}

export function revealAnswer(id: string, answer: number): void {
  const question = known.get(id)
  if (question && answer >= 0 && answer <= 3) known.set(id, { ...question, answer })
}
