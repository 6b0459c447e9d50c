/*
 * Closes a match and writes its outcome to the store, the counters and the records. `finish` takes
 * one of two ways: a match with an id gets its outcome from the server's result, and one without
 * an id is tallied here from both runs and also pays its rewards here. A server match can pass
 * through twice, first without an outcome and again once `adoptResult` has stored the result. Both
 * ways put `earned`, the phase and the counters into `useQuizData` in one `set`.
 */
import { recordCupGame } from '#/competitions/cups/cupActions'
import { recordGame } from '#/competitions/recordGame'
import { serverNow } from '#/core/clock/serverClock'
import { QUESTION_MS } from '#/core/rules/quizTiming'
import { xpBeforeMatch } from '#/games/platform/match/matchPrize'
import { numberOf } from '#/lib/readFields'
import { useBadgeStore } from '#/rewards/badges/badgeStore'
import { grantRewards } from '#/rewards/grantRewards'
import { useProgressStore } from '#/rewards/level/progressStore'
import { refreshHoldings } from '#/rewards/refreshHoldings'
import type { MatchResult } from '../../platform/match/gameMatch'
import { useRatingStore } from '../bot/ratingStore'
import { isForFun, mergeResultAnswers, NO_ANSWER, ownResult, type QuizMatch, theirResult } from '../rules/quizMatch'
import { isRightChoice, type Outcome, QUESTIONS, QUIZ_COINS, QUIZ_XP, quizOutcome, rollWeek, tallyRun } from '../rules/quizRules'
import { stopFollowing, watchOpponent } from './opponent'
import { type QuizData, useQuizData } from './state'

const { getState: get, setState: set } = useQuizData

const SEEN_QUESTIONS = 60

/**
 * Takes the first result of a match only, because a second call finds `match.result` set and
 * returns.
 */
export function adoptResult(result: MatchResult): void {
  const { match, phase } = get()
  if (!match || match.id === null || match.result) return
  // Stored before `finish` runs, since `finish` reads the match from the store again.
  set({ match: { ...match, result, waiting: false } })
  // A user who is answering a question can finish it first.
  if (phase !== 'playing') finish()
}

export function finish(): void {
  const { match, phase } = get()
  // The bot match needs the phase check: `finishBotMatch` leaves 'playing', so a second call can't
  // pay or count it again.
  if (match && match.id !== null) finishWithServer(match, match.id)
  else if (match && phase === 'playing') finishBotMatch(match)
}

const COUNTERS = { win: 'wins', lose: 'losses', draw: 'draws' } as const

/** How a finished match changes the user's statistics. */
function statsAfter(outcome: Outcome): Partial<QuizData> {
  // Reads the counters as they are now, so its result must be stored once per match. A draw ends a
  // streak just as a loss does: 4 wins and then a draw give 0.
  const state = get()
  const counter = COUNTERS[outcome]
  const won = outcome === 'win'
  return { [counter]: state[counter] + 1, streak: won ? state.streak + 1 : 0, ...rollWeek(state, won, serverNow()) }
}

function recordMatch(
  { opponent, id }: QuizMatch,
  game: { outcome: Outcome; mine: number; theirs: number; coins: number; xp: number },
): void {
  const { name, photos, fallback } = opponent
  const who = id === null ? undefined : opponent.id
  recordGame({ game: 'quiz', at: serverNow(), ...game, opponent: name, who, photo: photos[0] ?? '', fallback }, id ?? undefined)
}

function finishWithServer(match: QuizMatch, id: number): void {
  // `earned` is set together with the counters, so here it means that this match was already
  // counted. A result that arrived after the waiting screen still gets through, because `earned`
  // is null then.
  if (match.result && get().earned) return
  const result = ownResult(match)
  const outcome = result?.outcome
  // The match waits only while there is no outcome and the result isn't void.
  const ended = mergeResultAnswers({ ...match, revealing: true, waiting: !outcome && !match.result?.void })
  if (!result || !outcome) {
    if (match.result || !match.live) stopFollowing(true)
    // No counters change here. They follow in a later call, if an outcome comes.
    set({ phase: 'result', match: ended, earned: null })
    // The opponent may take hours, so the user no longer counts as playing.
    if (!match.result && !match.live) watchOpponent(id, adoptResult)
    return
  }
  const { coins, xp } = result
  stopFollowing(true)
  if (!match.live) refreshHoldings()
  recordMatch(match, { outcome, mine: numberOf(result.correct) ?? 0, theirs: numberOf(theirResult(match)?.correct) ?? 0, coins, xp })
  set({ phase: 'result', match: ended, earned: { xpBefore: xpBeforeMatch(id, xp), xp, coins }, ...statsAfter(outcome) })
}

/** Shows a match that had ended before it was opened. Its reward was paid long ago. */
export function showResult(match: QuizMatch): void {
  const result = ownResult(match)
  set({
    phase: 'result',
    match: { ...match, revealing: true },
    earned: result?.outcome ? { xpBefore: null, xp: result.xp, coins: result.coins } : null,
  })
}

/**
 * New ids go to the end and the oldest fall off the front: 58 stored and 7 new ones make 65, so
 * the first 5 go. A repeated id keeps its earlier place.
 */
const withSeen = ({ questionIds }: QuizMatch) => ({ seen: [...new Set([...get().seen, ...questionIds])].slice(-SEEN_QUESTIONS) })

function finishBotMatch(match: QuizMatch): void {
  const { questionIds, mine, assisted, opponentRun } = match
  const tally = tallyRun(questionIds, mine, assisted)
  const theirTally = tallyRun(questionIds, opponentRun)
  const outcome = quizOutcome(tally, theirTally)
  // A guest's account may have arrived during the match.
  const pays = !isForFun(match)
  const [coins, xp] = pays ? [QUIZ_COINS[outcome], QUIZ_XP[outcome]] : [0, 0]
  // Reads the XP before `grantRewards` runs, so that it is the level from before this match.
  const earned = coins ? { xpBefore: useProgressStore.getState().xp, xp, coins } : null
  grantRewards([
    { kind: 'coin', amount: coins },
    { kind: 'xp', amount: xp },
  ])
  // Must come before `raise` below, which reads the new streak from the store.
  set({ phase: 'result', earned, ...withSeen(match), ...statsAfter(outcome) })

  if (pays) {
    const { bump, raise } = useBadgeStore.getState()
    bump('quiz.play')
    if (outcome === 'win') bump('quiz.win')
    if (tally.correct === QUESTIONS && !tally.assisted) bump('quiz.perfect')
    // A later loss must not take away a reward that is ready to be claimed.
    raise('quiz.streak', get().streak)
  }
  useRatingStore.getState().record('quiz', tally.correct / QUESTIONS)
  if (match.cup) recordCupGame(match.cup, cupResult(match, outcome === 'win'))
  recordMatch(match, { outcome, mine: tally.correct, theirs: theirTally.correct, coins, xp })
}

/** Leaving during a match loses it, and the user was told so. Without a server, only this phone can record that. */
export function forfeitBotMatch(match: QuizMatch): void {
  const { questionIds, mine, opponentRun, round } = match
  set({ ...withSeen(match), ...statsAfter('lose') })
  if (match.cup) recordCupGame(match.cup, cupResult(match, false))
  // Counts the opponent's answers only for the questions before the open one: in round 3 these are
  // the questions 0, 1 and 2.
  const theirs = tallyRun(questionIds.slice(0, round), opponentRun).correct
  recordMatch(match, { outcome: 'lose', mine: tallyRun(questionIds, mine).correct, theirs, coins: 0, xp: 0 })
}

/**
 * An unanswered question goes in as `NO_ANSWER` with the full question time.
 */
const cupResult = ({ questionIds, mine, away }: QuizMatch, won: boolean) => ({
  game: 'quiz' as const,
  correct: mine.map((answer, k) => isRightChoice(questionIds[k]!, answer?.choice ?? NO_ANSWER)),
  ms: mine.map((answer) => answer?.ms ?? QUESTION_MS),
  away,
  won,
})
