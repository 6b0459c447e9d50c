/*
 * Holds the rules of a two-player quiz as functions that return a new board instead of changing
 * the old one. A seat's round is simply the number of its answers, and `endsAt` tells whether a
 * question is open. Answers from players, timeouts and computer guesses all go through
 * `applyAnswer`, which records the result and plans what follows. No timers run here: `nextEvent`
 * returns the earliest overdue event, one per call, so catching up takes repeated calls until it
 * returns null. Scores, places, rewards and the cards for the app are derived from the board.
 */
import { matchPoints, questionPoints } from '#/core/rules/cups'
import { QUESTION_MS, revealHoldMs } from '#/core/rules/quizTiming'
import type { GameMatch, MatchOutcome } from '#/games/platform/match/gameMatch'
import { audienceOf, QUESTION_BANK } from '#/games/quiz/rules/questionBank'
import type { QuizGameMatch, QuizPlayerResult } from '#/games/quiz/rules/quizMatch'
import { LIFELINE_TIME_MS, type LifelineId, lifelineById, type Outcome, QUESTIONS, QUIZ_COINS } from '#/games/quiz/rules/quizRules'
import { clamp } from '#/lib/clamp'
import { mulberry32 } from '#/lib/mulberry32'
import { DAY, MINUTE } from '#/lib/time'
import { Failure } from '../route'
import { defineAct } from './defineAct'
import type { Rules, Sent, Turn } from './rules'

export const ANSWER = { round: 'number', choice: 'number', away: 'flag', advance: 'flag' } as const
export const LIFELINE = { id: 'text', advance: 'flag' } as const

interface Answer {
  /**
   * The chosen index from 0 to 3, or -1 if the question was missed or the choice was invalid.
   */
  c: number
  ms: number
  ok: boolean
  /**
   * Set when the `solve` lifeline gave the answer. It then scores half and rules out the perfect
   * achievement.
   */
  assisted: boolean
  away: boolean
}

interface QuizSeat {
  ready: boolean
  /** Indexes into the question bank. Skipping replaces one. */
  questions: number[]
  answers: Answer[]
  /** End of the open question; null until it was requested. */
  endsAt: number | null
  hidden: number[]
  lifelines: Record<string, number>
  /** When the computer acts next in this seat. */
  nextAt: number
}

export interface QuizBoard {
  seed: number
  /** Both play at the same time. Otherwise each begins whenever they like, until `until`. */
  live: boolean
  /**
   * Set in live matches too, but read only when `live` is false.
   */
  until: number
  seats: QuizSeat[]
  /** Whether the first question was requested. */
  begun: boolean
  /**
   * Seats that quit. A single entry ends the match and stops further events.
   */
  left: number[]
}

/** Tolerance for answers that are still under way. */
const GRACE_MS = 2500
/** The questions of this many matches come last in the next one. Together they are nearly the whole bank. */
const KNOWN_MATCHES = 18
/** After this time, the first question starts without being requested. */
const LATEST_START_MS = 45_000

const roundOf = ({ answers }: QuizSeat) => answers.length
const isDone = (seat: QuizSeat) => roundOf(seat) >= QUESTIONS
/**
 * Must not be called for the current round of a finished seat, because there is no seventh
 * question to look up.
 */
const questionOf = (seat: QuizSeat, at = roundOf(seat)) => QUESTION_BANK[seat.questions[at]!]!
const changeSeat = (board: QuizBoard, seat: number, change: Partial<QuizSeat>): QuizBoard => ({
  ...board,
  seats: board.seats.with(seat, { ...board.seats[seat]!, ...change }),
})

/** People know easy questions more often, and take longer when they don't know the answer. */
function guessAnswer({ seed }: QuizBoard, own: QuizSeat, seat: number): { choice: number; ms: number } {
  // The same seed, round and seat always give the same guess. This matters because one call plans
  // `nextAt` and a later one supplies the answer. Round 2 in seat 1, for example, uses seed + 262
  // + 17.
  const random = mulberry32(seed + roundOf(own) * 131 + seat * 17)
  const { id, answer } = questionOf(own)
  // The chance in percent mixes the question's audience figure with a skill from the seed. Without
  // audience data and with `seed % 40` at 10, it is 0.4 * 60 + 0.6 * 55 = 57.
  const knows = random() * 100 < 0.4 * (audienceOf(id)?.[answer] ?? 60) + 0.6 * (45 + (seed % 40))
  if (knows) return { choice: answer, ms: Math.round(1900 + random() * 5400) }
  // The offset is 1, 2 or 3, so the result is never the right choice. With answer 2, it gives 3, 0
  // or 1.
  return { choice: (answer + 1 + Math.floor(random() * 3)) % 4, ms: Math.round(3600 + random() * 7000) }
}

/**
 * The next question opens after the result of this one was shown. If this one has run out in a match at different times, it opens when the
 * player requests it, because they may have left the app.
 */
function applyAnswer(board: QuizBoard, seat: number, answer: Answer, at: number): Turn<QuizBoard> {
  const own = board.seats[seat]!
  const opensAt = at + revealHoldMs(answer.ok)
  const answers = [...own.answers, answer]
  const isOpening = answers.length < QUESTIONS && (board.live || answer.c >= 0)
  // `endsAt` is set at once and includes the time for showing the result, so the next question
  // already counts as open during that time.
  const next = { ...own, answers, endsAt: isOpening ? opensAt + QUESTION_MS : null, hidden: [] }
  // `next` already contains the new answer, so the guess is for the following round. A finished
  // seat is left out because it has no question to guess.
  const changed = changeSeat(
    { ...board, begun: true },
    seat,
    isDone(next) ? next : { ...next, nextAt: opensAt + guessAnswer(board, next, seat).ms },
  )
  const { ok, ms } = answer
  return { board: changed, step: { event: 'match.answered', round: roundOf(own), ok, ms, finished: isDone(next) } }
}

/**
 * Answering while the last result still shows, or within time added by a lifeline, would give a
 * negative value and counts as 0. Answers within the grace period count as the full time. Callers
 * must check first that `endsAt` isn't null.
 */
const msUsed = ({ endsAt }: QuizSeat, now: number) => clamp(Math.round(QUESTION_MS - (endsAt! - now)), 0, QUESTION_MS)

function answerQuestion(
  board: QuizBoard,
  seat: number,
  choice: number,
  at: number,
  { assisted = false, away = false } = {},
): Turn<QuizBoard> {
  const own = board.seats[seat]!
  return applyAnswer(board, seat, { c: choice, ms: msUsed(own, at), ok: choice === questionOf(own).answer, assisted, away }, at)
}

function playLifeline(board: QuizBoard, seat: number, id: LifelineId, now: number): Turn<QuizBoard> {
  const own = board.seats[seat]!
  const { cap } = lifelineById(id)
  const used = own.lifelines[id] ?? 0
  // After the last question there is nothing to help with.
  if (own.endsAt === null || used >= cap) throw new Failure(409, 'lifeline_used')
  const question = questionOf(own)
  const wrong = [0, 1, 2, 3].filter((choice) => choice !== question.answer && !own.hidden.includes(choice))
  // Refused before the use is counted, so the player keeps the lifeline.
  if ((id === 'cut2' && wrong.length < 2) || (id === 'poll' && !audienceOf(question.id))) throw new Failure(409, 'lifeline_used')
  const next: QuizSeat = { ...own, lifelines: { ...own.lifelines, [id]: used + 1 } }
  const step = { event: 'match.lifeline', round: roundOf(own), id }
  if (id === 'time') next.endsAt = own.endsAt + LIFELINE_TIME_MS
  // One wrong choice stays visible. With answer 1, the wrong ones are 0, 2 and 3; index 1 keeps 2
  // and hides 0 and 3.
  if (id === 'cut2') next.hidden = [...own.hidden, ...(wrong.length > 2 ? wrong.toSpliced((board.seed + now) % 3, 1) : wrong)]
  if (id === 'skip') {
    const free = QUESTION_BANK.findIndex(({ category }, at) => category.en === question.category.en && !own.questions.includes(at))
    // The replacement gets the full time. Only this seat's list changes, so the players' questions
    // can differ from here on.
    Object.assign(next, { questions: own.questions.with(roundOf(own), free), hidden: [], endsAt: now + QUESTION_MS })
  }
  const changed = changeSeat(board, seat, next)
  // `solve` answers on the board where its use is already counted, and the step sent is the
  // answer's, not the lifeline's.
  return id === 'solve' ? answerQuestion(changed, seat, question.answer, now, { assisted: true }) : { board: changed, step }
}

function scoreOf(board: QuizBoard, seat: number): number {
  // Lower than any score from answers, so whoever quits is behind even an opponent with nothing
  // right.
  if (board.left.includes(seat)) return -1
  return board.seats[seat]!.answers.reduce((score, { ok, assisted }) => score + (ok ? (assisted ? 0.5 : 1) : 0), 0)
}
/** Leaving before one's first question doesn't count as a loss. */
const isVoid = ({ seats, left }: QuizBoard) => left.some((seat) => seats[seat]!.endsAt === null && !roundOf(seats[seat]!))
/**
 * Positive if the seat is ahead. Scores of 4 and 2.5 give 1.5 for one seat and -1.5 for the other;
 * a void match gives 0 for both.
 */
const leadOf = (board: QuizBoard, seat = 0) => (isVoid(board) ? 0 : scoreOf(board, seat) - scoreOf(board, 1 - seat))

/** A player's current question, as sent to the app. */
export function questionCard({ seats }: QuizBoard, seat: number) {
  const own = seats[seat]!
  // The seat must not be finished. Bank indexes start at 0, the ids sent to the app at 1.
  const at = own.questions[roundOf(own)]!
  const { id, category, text, choices } = QUESTION_BANK[at]!
  const other = seats[1 - seat]!.answers[roundOf(own)]
  return {
    round: roundOf(own),
    question: { id: at + 1, category, text, choices, answers: audienceOf(id) ? 400 + ((at * 137) % 3000) : 12, author: null },
    ends_at: own.endsAt,
    hidden: own.hidden,
    lifelines: own.lifelines,
    opponent_ms: other?.ms ?? 0,
  }
}

/** A player's answer together with the correct one. */
export function answerCard({ seats }: QuizBoard, seat: number, at: number) {
  const own = seats[seat]!
  const { c, ms, assisted } = own.answers[at]!
  const other = seats[1 - seat]!.answers[at]
  return {
    question_id: own.questions[at]! + 1,
    answer: questionOf(own, at).answer,
    round: at,
    choice: c,
    ms,
    assisted,
    opponent: { answered: !!other, ...(other && { ok: other.ok, ms: other.ms }) },
    state: isDone(own) && !isDone(seats[1 - seat]!) ? 'waiting' : 'playing',
  }
}

/** How others answered the player's current question. */
export const pollCard = ({ seats }: QuizBoard, seat: number) => audienceOf(questionOf(seats[seat]!).id)

/**
 * Answers from round `shown` on appear only as `done`. If three are answered and `shown` is 1, the
 * pips are one result, two `done` and three `open`.
 */
const pipsOf = ({ answers }: QuizSeat, shown = QUESTIONS) =>
  Array.from({ length: QUESTIONS }, (_, k) => (answers[k] ? (k < shown ? (answers[k].ok ? 'hit' : 'wrong') : 'done') : 'open'))

/** Both players answer the same six questions, each at their own pace. With the setting `live: false`, they play at different times. */
export const quiz: Rules<QuizBoard> = {
  seats: () => [0, 1],
  path: 'quiz',
  turnMs: QUESTION_MS,
  startBoard: (seats, seed, { now, settings, earlier = [] }) => {
    const live = settings.live !== false
    const random = mulberry32(seed)
    const known = new Set(earlier.slice(-KNOWN_MATCHES).flatMap(({ seats }) => seats.flatMap(({ questions }) => questions)))
    // Known questions get 1 added to a number below 1, so they sort after the unknown ones: 0.9
    // comes before 0.1 + 1. They are used only when the others run out.
    const places = QUESTION_BANK.map((_, at) => ({ at, luck: random() + (known.has(at) ? 1 : 0) })).sort((a, b) => a.luck - b.luck)
    const questions = places.slice(0, QUESTIONS).map(({ at }) => at)
    // Both seats share these arrays and the `lifelines` object, so later steps must copy them.
    // Pushing into one would change the other seat too.
    const seat = { ready: !live, questions, answers: [], endsAt: null, hidden: [], lifelines: {} }
    // If they don't play at the same time, a resident either has played before the match was found, or begins a minute later.
    const startsAt = () => now + (live ? 1600 + random() * 2800 : seed % 2 ? -2 * MINUTE : MINUTE)
    return { seed, live, until: now + DAY, seats: seats.map(() => ({ ...seat, nextAt: startsAt() })), begun: false, left: [] }
  },
  seatToPlay: ({ seats, left }) => {
    // Both play at once, so this is just the first unfinished seat. What matters is the null that
    // ends the match.
    const open = left.length ? -1 : seats.findIndex((seat) => !isDone(seat))
    return open < 0 ? null : open
  },
  waitsFor: ({ seats }, seat) => !isDone(seats[seat]!),
  onlyWaits: ({ seats }, seat) => isDone(seats[seat]!),
  actions: {
    ready: defineAct({}, (board: QuizBoard, _, { seat }) => {
      const next = changeSeat(board, seat, { ready: true })
      return { board: next, step: next.seats.every(({ ready }) => ready) ? { event: 'match.ready', both: true } : null }
    }),
    next: defineAct({}, (board: QuizBoard, _, { seat, now }) => {
      if (isDone(board.seats[seat]!)) throw new Failure(409, 'match_over')
      const started =
        board.begun || !board.live
          ? board
          : {
              ...board,
              begun: true,
              seats: board.seats.map((player, k) => ({ ...player, nextAt: now + guessAnswer(board, player, k).ms })),
            }
      // A question that is already open keeps its end, so repeating `next` gains no time.
      return { board: started.seats[seat]!.endsAt ? started : changeSeat(started, seat, { endsAt: now + QUESTION_MS }), step: null }
    }),
    answer: defineAct(ANSWER, (board: QuizBoard, { round: at, choice, away }, { seat, now }) => {
      const own = board.seats[seat]!
      // The answer was late or a duplicate, so the result is sent again.
      if (at < roundOf(own)) return { board, step: null }
      // Null rejects a round that is still ahead, or a question that hasn't been opened.
      if (at !== roundOf(own) || own.endsAt === null) return null
      return answerQuestion(board, seat, [0, 1, 2, 3].includes(choice) ? choice : -1, now, { away })
    }),
    lifeline: defineAct(LIFELINE, (board: QuizBoard, { id }, { seat, now }) => playLifeline(board, seat, id as LifelineId, now)),
    quit: defineAct({}, (board: QuizBoard, _, { seat }) => ({ board: { ...board, left: [...board.left, seat] }, step: null })),
  },
  spoken: [],
  playBotMove: (board) => ({ board, step: null }),
  anytime: {
    // Adds the full time for each question after the current one. A seat with two answers gets
    // three more times `QUESTION_MS` on top of its open question's end.
    deadline: ({ seats, live, until }) =>
      !live ? until : Math.max(...seats.map((seat) => (seat.endsAt ?? seat.nextAt) + (QUESTIONS - 1 - roundOf(seat)) * QUESTION_MS)),
    nextEvent: (board, now, { isBot }) => {
      const due = board.seats.flatMap((own, seat) => {
        if (isDone(own)) return []
        if (!isBot(seat)) {
          const latestStart = board.live ? own.nextAt + LATEST_START_MS : board.until
          // The grace period lets an answer that is still under way arrive before the question
          // counts as missed.
          return { seat, at: own.endsAt ? own.endsAt + GRACE_MS : latestStart }
        }
        // Computer players don't wait for each other.
        return board.begun || !board.live || !own.ready || board.seats.every((_, other) => isBot(other)) ? { seat, at: own.nextAt } : []
      })
      // Earlier events must come first, since one seat's event can set `begun` and thereby allow
      // the other's.
      const first = due.sort((a, b) => a.at - b.at)[0]
      if (board.left.length || !first || first.at > now) return null
      // Events carry the time they were due, not the time of the call, so a late call yields the
      // same course as a prompt one.
      const { seat, at } = first
      const own = board.seats[seat]!
      if (!isBot(seat))
        return { ...applyAnswer(board, seat, { c: -1, ms: QUESTION_MS, ok: false, assisted: false, away: true }, at), ...first }
      // Becoming ready is an event of its own. In a live match with a user, this seat then has
      // nothing due until the match has begun.
      if (!board.begun && !own.ready) return { ...quiz.actions.ready!.run(board, {}, { seat, now: at, version: 0 })!, ...first }
      const { choice, ms } = guessAnswer(board, own, seat)
      return {
        ...applyAnswer(board, seat, { c: choice, ms, ok: choice === questionOf(own).answer, assisted: false, away: false }, at),
        ...first,
      }
    },
    event: ({ event }) => String(event),
    eventData: (_, { event, version, seat, ...step }, { user_id, card }) =>
      event === 'match.ready' ? { ...step, match: card() } : { ...step, user_id },
  },
  finalPlaces: (board) => (isVoid(board) ? [] : leadOf(board) < 0 ? [1, 0] : [0, 1]),
  isDrawn: (board) => leadOf(board) === 0,
  matchView: ({ seed, live }): Sent<QuizGameMatch, GameMatch> => ({ live, code: 1000 + (seed % 9000) }),
  ownView: (board, seat) => {
    // After the last answer the round would be 6, so it is limited to the last valid index below.
    const own = board.seats[seat]!
    return {
      round: Math.min(roundOf(own), QUESTIONS - 1),
      state: isDone(own) ? 'done' : 'playing',
      lifelines: own.lifelines,
      hidden: own.hidden,
    }
  },
  pips: ({ seats }, seat) => pipsOf(seats[seat]!),
  opponentView: ({ seats }, seat) => ({ pips: pipsOf(seats[1 - seat]!, roundOf(seats[seat]!)) }),
  achievements: ({ seats }, seat) => {
    const { answers } = seats[seat]!
    // The length is checked too, because `every` is also true for an unfinished or empty list.
    return { 'quiz.perfect': answers.length === QUESTIONS && answers.every(({ ok, assisted }) => ok && !assisted) ? 1 : 0 }
  },
  resultFields: (board, seat): Sent<QuizPlayerResult, MatchOutcome> & { points: number } => {
    const { answers } = board.seats[seat]!
    const outcome: Outcome = leadOf(board, seat) === 0 ? 'draw' : leadOf(board, seat) > 0 ? 'win' : 'lose'
    // A void match pays neither player, not even the one who stayed.
    const gone = board.left.includes(seat) || isVoid(board)
    const points = answers.map(({ ok, ms, away }) => questionPoints(ok, ms, QUESTION_MS, away))
    return {
      outcome,
      coins: gone ? 0 : QUIZ_COINS[outcome],
      ...(gone && { xp: 0 }),
      correct: answers.filter(({ ok }) => ok).length,
      points: matchPoints(points, outcome === 'win'),
      answers: answers.map(({ c, ms, ok }) => ({ c, ms, ok })),
    }
  },
}
