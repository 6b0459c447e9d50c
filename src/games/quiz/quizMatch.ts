import { serverNow } from '#/core/net/serverClock'
import { useSessionStore } from '#/core/net/sessionStore'
import { fieldsOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import type { ApiUser, Person } from '#/people/person'
import { toPersonCached } from '#/people/toPersonCached'
import { QUESTION_MS, revealHoldMs } from '#/ui/rules/quizTiming'
import { type GameMatch, type MatchOutcome, type MatchResult, ownSeat, readResult } from '../platform/match/gameMatch'
import type { SayPhrase } from '../platform/sayPhrases'
import { registerQuestion, revealAnswer } from './questionCache'
import { isRightChoice, type Outcome, QUESTIONS } from './quizRules'

/** In place of a choice. */
export const NO_ANSWER = -1
const UNKNOWN = -2
/** They have answered, and the choice isn't shown. */
const HIDDEN = -3

interface OwnAnswer {
  choice: number
  ms: number
  /** Where the server has told it. The question needn't have been seen here. */
  ok?: boolean
}

export type TheirAnswer = OwnAnswer

/** A question as the server hands it out. */
export interface QuizRound {
  round: number
  question: unknown
  endsAt: number
  hidden: number[]
  used: Record<string, number>
  opponentMs: number
}

export interface QuizGameMatch extends GameMatch {
  /** Both play at the same time. */
  live?: boolean
}

export interface QuizPlayerResult extends MatchOutcome {
  outcome?: Outcome
  correct?: number
  answers?: unknown
}

/** A quiz that is being played, against a house player or through the server. Lists have an item for each question. */
export interface QuizMatch {
  /** Null without a server. */
  id: number | null
  /** Shown as the number of the room. */
  code: number
  /** Empty while a question hasn't arrived. */
  questionIds: string[]
  opponent: Person
  opponentRun: TheirAnswer[]
  opponentLifelines: string[][]
  phrases: SayPhrase[]
  /** Both play at the same time. */
  live: boolean
  /** The person is done, and the other isn't. */
  waiting: boolean
  round: number
  /** By the server's clock; 0 while there is no question. */
  endsAt: number
  mine: (OwnAnswer | null)[]
  revealing: boolean
  used: Record<string, number>
  usedThisRound: Record<string, number>
  /** Choices that a lifeline has taken away. */
  hidden: number[]
  /** What others have answered, in percent by choice. */
  poll: readonly number[] | null
  /** How many have, where the server has told it. */
  roundAnswers?: number | null
  assisted: boolean[]
  away: boolean[]
  cup?: string
  result: MatchResult | null
  /** The next question, when it came ahead of its time. */
  next?: QuizRound
  /** How long the last answer and what came of it were on the way. */
  lag?: number
}

const each = <Value>(value: () => Value): Value[] => Array.from({ length: QUESTIONS }, value)
const withItem = <Item>(list: readonly Item[], at: number, item: Item): Item[] => list.map((one, k) => (k === at ? item : one))

export const newQuizMatch = (opponent: Person, options: Partial<Pick<QuizMatch, 'id' | 'code' | 'live' | 'cup'>> = {}): QuizMatch => ({
  id: null,
  code: 0,
  questionIds: each(() => ''),
  opponent,
  opponentRun: each(() => ({ choice: UNKNOWN, ms: 0 })),
  opponentLifelines: each(() => []),
  phrases: [],
  live: false,
  waiting: false,
  round: 0,
  endsAt: 0,
  mine: each(() => null),
  revealing: false,
  used: {},
  usedThisRound: {},
  hidden: [],
  poll: null,
  assisted: each(() => false),
  away: each(() => false),
  result: null,
  ...options,
})

/** How often each lifeline was used. */
const usesIn = (value: unknown) => fieldsOf(value) as Record<string, number>
const numbersIn = (value: unknown) => optionalList<number>(value, 'number')

/** By the marks that the list of matches has too: `hit`, `wrong`, `done` without telling which, `open`. */
const okOf = (pip: unknown): boolean | undefined => (pip === 'hit' ? true : pip === 'wrong' ? false : undefined)

/** A quiz of the server's. Null while nobody sits on the other side, and for who has no seat: a quiz can't be watched. */
export function quizMatchFromServer(sent: QuizGameMatch): QuizMatch | null {
  const opponent = toPersonCached(sent.opponent?.user as ApiUser | undefined)
  if (!opponent || (!sent.me && ownSeat(sent, false) === null)) return null
  const me = sent.me ?? {}
  const fresh = newQuizMatch(opponent, { id: sent.id, code: Math.trunc(Number(sent.code)) || 0, live: sent.live === true })
  const match: QuizMatch = {
    ...fresh,
    ...(sent.cup_id !== null && { cup: sent.cup_id }),
    round: numberOf(me.round) ?? 0,
    used: usesIn(me.lifelines),
    hidden: numbersIn(me.hidden),
    result: sent.result,
    waiting: sent.state === 'waiting' && (me.state ?? 'playing') !== 'playing',
    phrases: sent.phrases,
  }
  return mergeResultAnswers(withPips(match, sent))
}

/** Takes over how far the other one is. */
export function withPips(match: QuizMatch, sent: GameMatch): QuizMatch {
  const pips = optionalList<string>(sent.opponent?.pips, 'string')
  const opponentRun = match.opponentRun.map((answer, k): TheirAnswer => {
    const ok = okOf(pips[k])
    if (!pips[k] || pips[k] === 'open') return answer
    if (answer.choice === UNKNOWN) return { choice: HIDDEN, ms: answer.ms, ...(ok !== undefined && { ok }) }
    return ok === undefined ? answer : { ...answer, ok }
  })
  return { ...match, opponentRun }
}

/** Null for what is no question. */
export function readRound(value: unknown): QuizRound | null {
  const sent = fieldsOf(value)
  const round = numberOf(sent.round)
  if (round === null || round < 0 || round >= QUESTIONS || !sent.question) return null
  return {
    round,
    question: sent.question,
    endsAt: numberOf(sent.ends_at) ?? 0,
    hidden: numbersIn(sent.hidden),
    used: usesIn(sent.lifelines),
    opponentMs: numberOf(sent.opponent_ms) ?? 0,
  }
}

/** Of a question whose time was up when it was handed out again. */
const LAST_CHANCE_MS = 1000

/** Puts a question on the table: it is open, and its clock runs. What was used on it is the caller's to say. */
export function applyRound(match: QuizMatch, { round, question, endsAt, hidden, used, opponentMs }: QuizRound): QuizMatch {
  const { next: _, ...rest } = match
  const now = serverNow()
  return {
    ...rest,
    questionIds: withItem(match.questionIds, round, registerQuestion(question)),
    opponentRun: withItem(match.opponentRun, round, { choice: match.opponentRun[round]!.choice, ms: opponentMs }),
    round,
    mine: withItem(match.mine, round, null),
    endsAt: endsAt ? Math.max(endsAt, now + LAST_CHANCE_MS) : now + QUESTION_MS,
    hidden,
    used,
    roundAnswers: numberOf(fieldsOf(question).answers),
    poll: null,
    revealing: false,
  }
}

/** What they chose is shown, or stands for it: a wrong answer of which no more is known lies beside the right one. */
function theirsAfter({ live, opponentRun }: QuizMatch, round: number, answer: number, told: unknown): TheirAnswer {
  const before = opponentRun[round]!
  const { answered, ok, ms } = fieldsOf(told)
  if (answered === true) return { choice: ok === true ? answer : (answer + 1) % 4, ms: numberOf(ms) ?? 0, ok: ok === true }
  return told && !live ? { ...before, choice: NO_ANSWER } : before
}

/** The server has taken the person's answer, and tells the right one. Null: that is not what it says. */
export function applyAnswerReply(match: QuizMatch, value: unknown, lag: number): QuizMatch | null {
  const reply = fieldsOf(value)
  const answer = numberOf(reply.answer)
  if (answer === null) return null
  const round = numberOf(reply.round) ?? match.round
  revealAnswer(String(reply.question_id), answer)
  return {
    ...match,
    mine: withItem(match.mine, round, { choice: numberOf(reply.choice) ?? NO_ANSWER, ms: numberOf(reply.ms) ?? 0 }),
    assisted: withItem(match.assisted, round, reply.assisted === true),
    opponentRun: withItem(match.opponentRun, round, theirsAfter(match, round, answer, reply.opponent)),
    next: readRound(reply.next) ?? undefined,
    lag,
    revealing: true,
    result: readResult(reply.result) ?? match.result,
    waiting: textOf(reply.state) === 'waiting',
  }
}

/** Whether the person has answered the open question rightly. */
export const isRightNow = ({ questionIds, mine, round }: QuizMatch): boolean =>
  isRightChoice(questionIds[round]!, mine[round]?.choice ?? NO_ANSWER)

/**
 * How long the right answer shows. The server counts from when it heard the last answer to when it hears the next one. On a slow line the
 * next question comes sooner, by up to half of that time, so that it isn't seen for less than counts.
 */
export function revealTime(match: QuizMatch): number {
  const hold = revealHoldMs(isRightNow(match))
  return match.next ? Math.max(hold / 2, hold - (match.lag ?? 0)) : hold
}

/** The person's own line of a result. A match that counts for nobody has none. */
export const ownResult = ({ result }: Pick<QuizMatch, 'result'>): QuizPlayerResult | undefined =>
  result?.void ? undefined : (result?.players.find(({ user_id }) => user_id === myId()) as QuizPlayerResult | undefined)
export const theirResult = ({ result }: Pick<QuizMatch, 'result'>): QuizPlayerResult | undefined =>
  result?.players.find(({ user_id }) => user_id !== myId()) as QuizPlayerResult | undefined

export const myId = (): number => Number(useSessionStore.getState().userId)

interface SettledAnswer {
  c: number
  ms: number
  ok: boolean
}
const answersOf = (player: QuizPlayerResult | undefined) => optionalList<SettledAnswer>(player?.answers, 'object')

/** Fills in what only the settled match tells: the other's choices, and own answers that were given elsewhere. */
export function mergeResultAnswers(match: QuizMatch): QuizMatch {
  const theirs = answersOf(theirResult(match))
  if (!theirs.length) return match
  const mine = answersOf(ownResult(match))
  // Where the reply to an answer was lost, this tells that it was right.
  for (const [k, { c, ok }] of mine.entries()) if (ok) revealAnswer(match.questionIds[k] ?? '', c)
  return {
    ...match,
    opponentRun: match.opponentRun.map((before, k) => {
      const answer = theirs[k]
      return answer ? { choice: answer.c, ms: answer.ms, ok: answer.ok } : before
    }),
    mine: match.mine.map((before, k) => (mine[k] ? { choice: mine[k].c, ms: mine[k].ms, ...before, ok: mine[k].ok } : before)),
  }
}

/** They have answered a question. Whether it was right shows only once the person has answered it too. */
export function withTheirAnswer(match: QuizMatch, round: number, ok: boolean | undefined, ms: number | undefined): QuizMatch {
  const before = match.opponentRun[round]
  if (!before) return match
  const told = match.mine[round] ? ok : undefined
  const after: TheirAnswer =
    before.choice === UNKNOWN
      ? { choice: HIDDEN, ms: ms ?? before.ms, ...(told !== undefined && { ok: told }) }
      : { ...before, ...(told !== undefined && { ok: told, ms: ms ?? before.ms }) }
  return { ...match, opponentRun: withItem(match.opponentRun, round, after) }
}

export function withTheirLifeline(match: QuizMatch, round: number, id: string): QuizMatch {
  const before = match.opponentLifelines[round]
  if (!before || before.includes(id)) return match
  return { ...match, opponentLifelines: withItem(match.opponentLifelines, round, [...before, id]) }
}

/** How an answer of theirs is drawn: `open` when there is none yet, `done` when no more is known. */
export type PipMark = 'open' | 'done' | 'hit' | 'wrong' | 'miss'
export const isAnswered = ({ choice }: TheirAnswer): boolean => choice !== UNKNOWN
