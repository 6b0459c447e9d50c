import { serverNow } from '#/core/clock/serverClock'
import { QUESTION_MS, revealHoldMs } from '#/core/rules/quizTiming'
import { useSessionStore } from '#/core/session/sessionStore'
import { hasSession } from '#/core/session/tokens'
import { fieldsOf, listOf, mapOf, numberOf, optionalList, textOf } from '#/lib/readFields'
import type { ApiUser, Person } from '#/people/person'
import { toPersonCached } from '#/people/toPersonCached'
import { type GameMatch, type MatchOutcome, type MatchResult, ownSeat, parseMatchResult } from '../../platform/match/gameMatch'
import type { SayPhrase } from '../../platform/sayPhrases'
import { registerQuestion, revealAnswer } from './questionCache'
import { isRightChoice, type Lifeline, type Outcome, QUESTIONS } from './quizRules'

/** Used instead of a choice. */
export const NO_ANSWER = -1
const UNKNOWN = -2
/** There is an answer, but the choice isn't known. */
const HIDDEN = -3

interface OwnAnswer {
  choice: number
  ms: number
  /** The result, if the server has sent it. The question may never have been shown here. */
  ok?: boolean
}

export type TheirAnswer = OwnAnswer

/** A question in the server's format. */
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

/** A running quiz, against a built-in player or through the server. Its lists have one item per question. */
export interface QuizMatch {
  /** Null without a server. */
  id: number | null
  /** Shown as the room number. */
  code: number
  /** An id is empty until its question has arrived. */
  questionIds: string[]
  opponent: Person
  opponentRun: TheirAnswer[]
  opponentLifelines: string[][]
  phrases: SayPhrase[]
  /** Both play at the same time. */
  live: boolean
  /** The user has finished, and the opponent hasn't. */
  waiting: boolean
  round: number
  /** In server time; 0 while there is no question. */
  endsAt: number
  mine: (OwnAnswer | null)[]
  revealing: boolean
  used: Record<string, number>
  usedThisRound: Record<string, number>
  /** Choices that a lifeline has removed. */
  hidden: number[]
  /** Other users' answers, in percent by choice. */
  poll: readonly number[] | null
  /** The number of people who have answered, if the server has sent it. */
  roundAnswers?: number | null
  assisted: boolean[]
  away: boolean[]
  cup?: string
  result: MatchResult | null
  /** The next question, if it arrived early. */
  next?: QuizRound
  /** How long the request for the last answer took, in ms. */
  lag?: number
}

const mapQuestions = <Value>(value: () => Value): Value[] => Array.from({ length: QUESTIONS }, value)
const withItem = <Item>(list: readonly Item[], at: number, item: Item): Item[] => list.map((other, k) => (k === at ? item : other))

export const newQuizMatch = (opponent: Person, options: Partial<Pick<QuizMatch, 'id' | 'code' | 'live' | 'cup'>> = {}): QuizMatch => ({
  id: null,
  code: 0,
  questionIds: mapQuestions(() => ''),
  opponent,
  opponentRun: mapQuestions(() => ({ choice: UNKNOWN, ms: 0 })),
  opponentLifelines: mapQuestions(() => []),
  phrases: [],
  live: false,
  waiting: false,
  round: 0,
  endsAt: 0,
  mine: mapQuestions(() => null),
  revealing: false,
  used: {},
  usedThisRound: {},
  hidden: [],
  poll: null,
  assisted: mapQuestions(() => false),
  away: mapQuestions(() => false),
  result: null,
  ...options,
})

/**
 * Whether only this phone knows the match, although the user has an account. Then it neither pays nor costs anything, because the server
 * manages the balances.
 */
export const isForFun = ({ id }: Pick<QuizMatch, 'id'>): boolean => id === null && hasSession()
export const lifelinePrice = (match: Pick<QuizMatch, 'id'>, { price }: Lifeline): number => (isForFun(match) ? 0 : price)

/** How often each lifeline was used. */
const usesIn = (value: unknown) => mapOf(value, numberOf)
const numbersIn = (value: unknown) => optionalList<number>(value, 'number')

/** Reads the marks that the list of matches uses too: `hit`, `wrong`, `done` (answered, but the result isn't revealed) and `open`. */
const resultOfPip = (pip: unknown): boolean | undefined => (pip === 'hit' ? true : pip === 'wrong' ? false : undefined)

/** Answers whose questions were shown elsewhere or before a restart. The list of matches may know their results. */
const earlierAnswers = (count: number, pips: readonly string[]) =>
  mapQuestions<OwnAnswer | null>(() => null).map((_, k) => {
    if (k >= count) return null
    const ok = resultOfPip(pips[k])
    return { choice: HIDDEN, ms: 0, ...(ok !== undefined && { ok }) }
  })

/**
 * Converts a quiz from the server. Null while there is no opponent, and for users without a seat, because a quiz can't be watched. `pips`:
 * the user's results from the list of matches.
 */
export function quizMatchFromServer(sent: QuizGameMatch, pips: readonly string[] = []): QuizMatch | null {
  const opponent = toPersonCached(sent.opponent?.user as ApiUser | undefined)
  if (!opponent || (!sent.me && ownSeat(sent, false) === null)) return null
  const me = sent.me ?? {}
  const round = numberOf(me.round) ?? 0
  const hasFinished = (me.state ?? 'playing') !== 'playing'
  const fresh = newQuizMatch(opponent, { id: sent.id, code: Math.trunc(Number(sent.code)) || 0, live: sent.live === true })
  const match: QuizMatch = {
    ...fresh,
    ...(sent.cup_id !== null && { cup: sent.cup_id }),
    round,
    mine: sent.result ? fresh.mine : earlierAnswers(hasFinished ? QUESTIONS : round, pips),
    used: usesIn(me.lifelines),
    hidden: numbersIn(me.hidden),
    result: sent.result,
    waiting: !sent.result && hasFinished,
    phrases: sent.phrases,
  }
  return mergeResultAnswers(withPips(match, sent))
}

/** Adds what this phone has shown of the match before: its questions, and the user's answers. */
export const withMemory = (match: QuizMatch, before: QuizMatch | undefined): QuizMatch =>
  before
    ? mergeResultAnswers({
        ...match,
        questionIds: before.questionIds,
        mine: match.mine.map((answer, k) => before.mine[k] ?? answer),
        assisted: before.assisted,
      })
    : match

/** Applies the opponent's progress. */
export function withPips(match: QuizMatch, sent: GameMatch): QuizMatch {
  const pips = optionalList<string>(sent.opponent?.pips, 'string')
  const opponentRun = match.opponentRun.map((answer, k): TheirAnswer => {
    const ok = resultOfPip(pips[k])
    if (!pips[k] || pips[k] === 'open') return answer
    if (answer.choice === UNKNOWN) return { choice: HIDDEN, ms: answer.ms, ...(ok !== undefined && { ok }) }
    return ok === undefined ? answer : { ...answer, ok }
  })
  return { ...match, opponentRun }
}

/** Null if the value isn't a question. */
export function parseRound(value: unknown): QuizRound | null {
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

/** The time for a question that had already expired when the server sent it again. */
const LAST_CHANCE_MS = 1000

/** Makes a question the current one: it is open, and its clock runs. The caller has to set which lifelines were used on it. */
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

/** The opponent's answer after the reveal. If only its result is known, a wrong answer is shown as the choice after the right one. */
function opponentAnswerAfter({ opponentRun }: QuizMatch, round: number, answer: number, response: unknown): TheirAnswer {
  const { answered, ok, ms } = fieldsOf(response)
  if (answered !== true) return opponentRun[round]!
  return { choice: ok === true ? answer : (answer + 1) % 4, ms: numberOf(ms) ?? 0, ok: ok === true }
}

/** Applies the server's response to the user's answer, which contains the right one. Null if the response isn't valid. */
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
    opponentRun: withItem(match.opponentRun, round, opponentAnswerAfter(match, round, answer, reply.opponent)),
    next: parseRound(reply.next) ?? undefined,
    lag,
    revealing: true,
    result: parseMatchResult(reply.result) ?? match.result,
    waiting: textOf(reply.state) === 'waiting',
  }
}

/** The server has the user's answer, but its result isn't known yet. */
export const withUnknownResult = (match: QuizMatch): QuizMatch => ({
  ...match,
  mine: match.mine.map((answer, k) =>
    k === match.round && answer && answer.choice !== NO_ANSWER ? { ...answer, choice: HIDDEN } : answer,
  ),
})

/** Whether the user's answer to the current question is right. */
export const isRightNow = ({ questionIds, mine, round }: QuizMatch): boolean =>
  isRightChoice(questionIds[round]!, mine[round]?.choice ?? NO_ANSWER)

/**
 * How long the right answer is shown, in ms. The server measures the pause from the last answer to the request for the next question. On a
 * slow connection the next question appears earlier, by up to half of this time, so that it is visible for as long as its time counts.
 */
export function revealTime(match: QuizMatch): number {
  const hold = revealHoldMs(isRightNow(match))
  return match.next ? Math.max(hold / 2, hold - (match.lag ?? 0)) : hold
}

/** The user's own result. A match that doesn't count has none. */
export const ownResult = ({ result }: Pick<QuizMatch, 'result'>): QuizPlayerResult | undefined =>
  result?.void ? undefined : (result?.players.find(({ user_id }) => user_id === myId()) as QuizPlayerResult | undefined)
export const theirResult = ({ result }: Pick<QuizMatch, 'result'>): QuizPlayerResult | undefined =>
  result?.players.find(({ user_id }) => user_id !== myId()) as QuizPlayerResult | undefined

/** Whether the opponent left the match. Players who stay have an answer to each question, even to a missed one, and earn experience. */
export function hasOpponentLeft(match: Pick<QuizMatch, 'result'>): boolean {
  const theirs = theirResult(match)
  const answers = listOf(theirs?.answers, 'object')
  return answers !== null && answers.length < QUESTIONS && !theirs?.xp
}

export const myId = (): number => Number(useSessionStore.getState().userId)

interface SettledAnswer {
  c: number
  ms: number
  ok: boolean
}
const answersOf = (player: QuizPlayerResult | undefined) => optionalList<SettledAnswer>(player?.answers, 'object')

/** Adds what only the finished match contains: the opponent's choices, and the user's answers from other phones. */
export function mergeResultAnswers(match: QuizMatch): QuizMatch {
  const theirAnswers = answersOf(theirResult(match))
  if (!theirAnswers.length) return match
  const ownAnswers = answersOf(ownResult(match))
  // If the response to an answer was lost, this shows that the answer was right.
  for (const [k, { c, ok }] of ownAnswers.entries()) if (ok) revealAnswer(match.questionIds[k] ?? '', c)
  return {
    ...match,
    opponentRun: match.opponentRun.map((before, k) => {
      const answer = theirAnswers[k]
      return answer ? { choice: answer.c, ms: answer.ms, ok: answer.ok } : before
    }),
    mine: match.mine.map((before, k) => {
      const answer = ownAnswers[k]
      if (!answer) return before
      return { ...(before && before.choice !== HIDDEN ? before : { choice: answer.c, ms: answer.ms }), ok: answer.ok }
    }),
  }
}

/** The opponent has answered a question. The result is shown only after the user has answered it too. */
export function withTheirAnswer(match: QuizMatch, round: number, ok: boolean | undefined, ms: number | undefined): QuizMatch {
  const before = match.opponentRun[round]
  if (!before) return match
  const revealedOk = match.mine[round] ? ok : undefined
  const after: TheirAnswer =
    before.choice === UNKNOWN
      ? { choice: HIDDEN, ms: ms ?? before.ms, ...(revealedOk !== undefined && { ok: revealedOk }) }
      : { ...before, ...(revealedOk !== undefined && { ok: revealedOk, ms: ms ?? before.ms }) }
  return { ...match, opponentRun: withItem(match.opponentRun, round, after) }
}

export function withTheirLifeline(match: QuizMatch, round: number, id: string): QuizMatch {
  const before = match.opponentLifelines[round]
  if (!before || before.includes(id)) return match
  return { ...match, opponentLifelines: withItem(match.opponentLifelines, round, [...before, id]) }
}

/** How an answer is displayed: `open` before it is given, `done` if its result isn't known. */
export type PipMark = 'open' | 'done' | 'hit' | 'wrong' | 'miss'
export const isAnswered = ({ choice }: TheirAnswer): boolean => choice !== UNKNOWN
