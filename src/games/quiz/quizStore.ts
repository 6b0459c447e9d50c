import { create } from 'zustand'
import { recordCupGame } from '#/competitions/cups/cupActions'
import { recordGame } from '#/competitions/recordGame'
import { noteDeadline, serverMsUntil, serverNow } from '#/core/clock/serverClock'
import { isRefusal } from '#/core/net/apiErrors'
import { QUESTION_MS } from '#/core/rules/quizTiming'
import { hasSession } from '#/core/session/tokens'
import { persisted, perUserMemory } from '#/core/storage/persistedStore'
import { useQuizShown } from '#/games/platform/hub/quizShown'
import { xpBeforeMatch } from '#/games/platform/match/matchPrize'
import { fieldsOf, listOf, numberOf } from '#/lib/readFields'
import { array, fields, string } from '#/lib/schema'
import type { Person } from '#/people/person'
import { useBadgeStore } from '#/rewards/badges/badgeStore'
import { grantRewards } from '#/rewards/grantRewards'
import { useProgressStore } from '#/rewards/level/progressStore'
import { refreshHoldings } from '#/rewards/refreshHoldings'
import { applyWalletDelta, syncWallet, useWalletStore } from '#/rewards/walletStore'
import { gamesState } from '../platform/hub/hubStore'
import { noteOpened } from '../platform/lobby/waitedMatches'
import type { GameMatch, MatchResult } from '../platform/match/gameMatch'
import { markMatchPlaying } from '../platform/match/playedMatch'
import { botAnswer, pickBot, pickRound, swapQuestion } from './botPlayers'
import { followQuiz } from './followQuiz'
import { audienceOf } from './questionBank'
import { questionById } from './questionCache'
import { fetchQuizRound, type QuizError, quitQuiz, sendQuizAnswer, sendQuizLifeline, sendQuizReady } from './quizCalls'
import {
  applyAnswerReply,
  applyRound,
  isAnswered,
  mergeResultAnswers,
  NO_ANSWER,
  newQuizMatch,
  ownResult,
  parseRound,
  type QuizMatch,
  quizMatchFromServer,
  theirResult,
  withMemory,
  withPips,
  withTheirAnswer,
  withTheirLifeline,
  withUnknownResult,
} from './quizMatch'
import {
  isRightChoice,
  LIFELINE_TIME_MS,
  type LifelineId,
  lifelineById,
  type Outcome,
  QUESTIONS,
  QUIZ_COINS,
  QUIZ_XP,
  quizOutcome,
  rollWeek,
  tallyRun,
} from './quizRules'
import { ratingOf, ratingSpread, useRatingStore } from './ratingStore'
import { type Search, type SearchState, searchOpponent } from './searchOpponent'

/** How many coins a gem is worth when the server charges for a lifeline. */
const COINS_PER_GEM = 30
const SEEN_QUESTIONS = 60
const ASK_AGAIN_MS = 1500
const LOST = Symbol('no reply')

export interface QuizState {
  /** `lobby`: an opponent is searched for, or was found and is being presented. `ready`: both are there. */
  phase: 'idle' | 'lobby' | 'ready' | 'intro' | 'playing' | 'result'
  match: QuizMatch | null
  search: SearchState | null
  /** The server's match whose questions were begun last. This doesn't say whether the first question is open. */
  begun: number | null
  /** The questions of the latest matches without a server. */
  seen: string[]
  wins: number
  losses: number
  draws: number
  streak: number
  weekWins: number
  weekStart: number
  /** The rewards of the match that has just ended. */
  earned: { xpBefore: number | null; xp: number; coins: number } | null
  /** Why no match began. `live_only`: the server has sent one that can't be shown. */
  error: QuizError | 'live_only' | null

  /** Begins a match. The server finds an opponent, or a built-in player joins: `opponent`, if given. */
  start: (opponent?: Person | null, options?: { cup?: string }) => void
  /** Opens a match from the server. `reveal`: the user's own search has found it, so the opponent is presented first. */
  adopt: (match: GameMatch, options?: { reveal?: boolean }) => void
  cancelSearch: () => void
  opponentFound: () => void
  /** `force`: the match begins, whether or not the opponent is ready. */
  setReady: (force?: boolean) => void
  beginPlay: () => void
  /** A choice, or −1 when the time is up. */
  answer: (choice: number) => void
  /** Uses a lifeline. Returns false if that isn't possible now. */
  takeLifeline: (id: LifelineId) => boolean
  markAway: () => void
  nextRound: () => void
  adoptResult: (result: MatchResult) => void
  finish: () => void
  quit: () => void
}

/** The current match. A late response may find another one here, or none. */
export const useQuizStore = create<QuizState>()(
  persisted(
    (): QuizState => ({
      phase: 'idle',
      match: null,
      search: null,
      begun: null,
      seen: [],
      wins: 0,
      losses: 0,
      draws: 0,
      streak: 0,
      weekWins: 0,
      weekStart: serverNow(),
      earned: null,
      error: null,
      start,
      adopt,
      cancelSearch,
      opponentFound,
      setReady,
      beginPlay,
      answer,
      takeLifeline,
      markAway,
      nextRound,
      adoptResult,
      finish,
      quit,
    }),
    {
      name: 'kv.quiz',
      scope: 'user',
      version: 1,
      partialize: ({ begun, seen, wins, losses, draws, streak, weekWins, weekStart }) => ({
        begun,
        seen,
        wins,
        losses,
        draws,
        streak,
        weekWins,
        weekStart,
      }),
      read: fields({ seen: array(string) }),
    },
  ),
)
const { getState: get, setState: set } = useQuizStore
useQuizStore.subscribe(({ phase, error, match }) =>
  useQuizShown.setState({ shown: phase !== 'idle' || error !== null, runs: match !== null && phase !== 'idle' && phase !== 'result' }),
)

/** The server's matches that were shown in this run. The server doesn't send their earlier questions again. */
const shownMatches = perUserMemory(() => new Map<number, QuizMatch>())
useQuizStore.subscribe(({ match }) => {
  if (match?.id != null) shownMatches().set(match.id, match)
})

let search: Search | null = null
/** `isOver`: the user has nothing left to play. */
let stopFollowing: (isOver?: boolean) => void = () => {}
/** The match for which the user has confirmed that they are ready. */
let readyFor: number | null = null

function stopSearch(): void {
  search?.stop()
  search = null
}

/** Returns the match if it is still the current one and is being played. */
const findPlayingMatch = (id: number | null): QuizMatch | null => {
  const { match, phase } = get()
  return match && match.id === id && phase === 'playing' ? match : null
}
const isCurrent = (id: number) => get().match?.id === id

/* Before the match */

function start(opponent?: Person | null, { cup }: { cup?: string } = {}): void {
  stopSearch()
  stopFollowing()
  set({ phase: 'lobby', earned: null, error: null, match: null, search: null })
  if (!hasSession()) {
    set({ match: botMatch(opponent, cup) })
    return
  }
  set({ search: { until: serverNow() + 2000, calling: false, parked: false } })
  const ownSearch = searchOpponent(cup ?? null, {
    onChange: (state) => search === ownSearch && set({ search: state }),
    onFound: (match) => search === ownSearch && adopt(match, { reveal: true }),
    onFail: (why) => {
      if (search === ownSearch) set({ phase: 'idle', match: null, search: null, error: why })
    },
  })
  search = ownSearch
}

/** All answers of the opponent are known from the start, and are shown as if they were playing now. */
function botMatch(opponent: Person | null | undefined, cup: string | undefined): QuizMatch {
  const { random } = Math
  const questionIds = pickRound(new Set(get().seen), random)
  const bot = opponent ?? pickBot(random, ratingOf('quiz'), ratingSpread('quiz'))
  return {
    ...newQuizMatch(bot, { code: Math.floor(100_000 + random() * 900_000), ...(cup && { cup }) }),
    questionIds,
    opponentRun: questionIds.map((id) => botAnswer(bot, id)),
  }
}

function adopt(sent: GameMatch, { reveal = false } = {}): void {
  stopSearch()
  stopFollowing()
  noteOpened(sent.id)
  const row = gamesState().active?.find(({ id }) => id === String(sent.id))
  const read = quizMatchFromServer(sent, row?.pips)
  const match = read && withMemory(read, shownMatches().get(sent.id))
  if (!match) {
    set({ phase: 'idle', match: null, search: null, error: 'live_only' })
    return
  }
  // If both play at the same time, the first question may already be running.
  const hasBegun = match.round > 0 || get().begun === match.id || (match.live && match.opponentRun.some(isAnswered))
  const isInside = hasBegun && (sent.me?.state ?? 'playing') === 'playing'
  set({ phase: match.live && !reveal ? 'ready' : 'lobby', earned: null, error: null, match, search: null })
  opened = sent
  if (match.live && !match.result) followOpponent(sent)
  // Even with hours to play, leaving the quiz gives it up.
  else if (!match.result) stopFollowing = markMatchPlaying(sent, false)
  if (match.result) showResult(match)
  else if (match.waiting) finish()
  else if (isInside) beginPlay()
}

/** The match as the server sent it when it was opened. */
let opened: GameMatch | null = null

/**
 * Follows a match that both play at the same time from its first moment, because the opponent may leave before it begins. `watch`: the user
 * has finished, and only waits for the result.
 */
function followOpponent(sent: GameMatch, watch = false): void {
  const { id } = sent
  const updateMatch = (change: (match: QuizMatch) => QuizMatch) => set(({ match }) => (match?.id === id ? { match: change(match) } : {}))
  stopFollowing = followQuiz(sent, watch, {
    onReady: () => readyFor === id && isCurrent(id) && setReady(true),
    onAnswered: (round, ok, ms) => updateMatch((match) => withTheirAnswer(match, round, ok, ms)),
    onLifeline: (round, lifeline) => updateMatch((match) => withTheirLifeline(match, round, lifeline)),
    onMatch: (now) => updateMatch((match) => withPips(match, now)),
    onResult: (result) => isCurrent(id) && adoptResult(result),
  })
}

function cancelSearch(): void {
  search?.leave('free')
  search = null
  set({ phase: 'idle', match: null, search: null })
}

function opponentFound(): void {
  if (get().phase === 'lobby') set({ phase: 'ready' })
}

function setReady(force = false): void {
  const { phase, match } = get()
  if (phase !== 'ready' || !match) return
  const { id, live } = match
  if (id === null || !live || force) {
    if (id !== null) void sendQuizReady(id).catch(() => {})
    set({ phase: 'intro' })
    return
  }
  readyFor = id
  sendQuizReady(id).then(
    (reply) => fieldsOf(reply).both === true && isCurrent(id) && setReady(true),
    () => {},
  )
}

/* The questions */

function beginPlay(): void {
  const { match } = get()
  if (!match) return
  const { id } = match
  if (id === null) {
    set({ phase: 'playing', match: { ...match, endsAt: serverNow() + QUESTION_MS } })
    return
  }
  set({ phase: 'playing', begun: id })
  void fetchRound(id)
}

/**
 * Reads the user's current question, with retries, because the match continues even while the server can't be reached. If there are no more
 * questions, only the result is missing. `unheard`: it isn't known whether the last answer counts.
 */
async function fetchRound(id: number, unheard = false): Promise<void> {
  const reply = await fetchQuizRound(id).catch((error: unknown) => (isRefusal(error) ? null : LOST))
  const now = findPlayingMatch(id)
  if (!now) return
  if (reply === LOST && !now.result) {
    setTimeout(() => findPlayingMatch(id) && void fetchRound(id, unheard), ASK_AGAIN_MS)
    return
  }
  // If the same question is still open, `applyRound` removes the answer.
  const match = unheard ? withUnknownResult(now) : now
  const round = parseRound(reply)
  if (round) noteDeadline(round.endsAt, QUESTION_MS)
  set({ match: round ? applyRound({ ...match, usedThisRound: {} }, round) : match })
  if (!round) finish()
}

const timeUsed = ({ endsAt }: QuizMatch): number => Math.min(QUESTION_MS, Math.max(0, Math.round(QUESTION_MS - serverMsUntil(endsAt))))

const withOwnAnswer = (match: QuizMatch, choice: number): QuizMatch => ({
  ...match,
  mine: match.mine.with(match.round, { choice, ms: timeUsed(match) }),
})

function answer(choice: number): void {
  const { match } = get()
  if (!match || match.revealing || isLifelinePending(match, choice)) return
  const { id, round, questionIds, mine } = match
  if (id === null) set({ match: { ...withOwnAnswer(match, choice), revealing: true } })
  else if (questionIds[round] && !mine[round]) {
    set({ match: withOwnAnswer(match, choice) })
    void sendAnswer(id, match, choice)
  }
}

async function sendAnswer(id: number, { round, away }: QuizMatch, choice: number): Promise<void> {
  const sentAt = performance.now()
  const reply = await sendQuizAnswer(id, round, choice, away[round]!).catch(() => null)
  const match = findPlayingMatch(id)
  if (match?.round !== round) return
  const after = applyAnswerReply(match, reply, performance.now() - sentAt)
  if (after) set({ match: after })
  else await fetchRound(id, true)
}

function takeLifeline(id: LifelineId): boolean {
  const { match, phase } = get()
  if (!match || phase !== 'playing' || match.revealing) return false
  const { cap, price } = lifelineById(id)
  // While an answer is on its way, the server would already use the lifeline for the next question.
  if ((match.used[id] ?? 0) >= cap || match.mine[match.round]) return false
  if (match.id === null) return applyLocalLifeline(match, id, price)
  const { coins, diamonds } = useWalletStore.getState()
  if (pendingLifelines.get(id) === match.id || !match.questionIds[match.round] || coins + COINS_PER_GEM * diamonds < price) return false
  void requestLifeline(match.id, match.round, id)
  return true
}

const withLifelineUsed = (match: QuizMatch, id: LifelineId): QuizMatch => ({
  ...match,
  used: { ...match.used, [id]: (match.used[id] ?? 0) + 1 },
  usedThisRound: { ...match.usedThisRound, [id]: (match.usedThisRound[id] ?? 0) + 1 },
})

/** The match for which each lifeline is being requested. Two quick taps count as one. */
const pendingLifelines = new Map<LifelineId, number>()

/**
 * A pending lifeline has priority over an answer. After `skip` the answer would belong to another question, and after `time` the question
 * hasn't ended yet.
 */
const isLifelinePending = ({ id }: QuizMatch, choice: number): boolean =>
  id !== null && (pendingLifelines.get('skip') === id || (choice === NO_ANSWER && pendingLifelines.get('time') === id))

/** It isn't known what happened to the open question, so it is read again. Until then, nothing can be answered. */
function reloadRound(match: QuizMatch, id: number): Promise<void> {
  set({ match: { ...match, questionIds: match.questionIds.with(match.round, ''), endsAt: 0 } })
  return fetchRound(id)
}

async function requestLifeline(matchId: number, at: number, id: LifelineId): Promise<void> {
  const requestedAt = performance.now()
  pendingLifelines.set(id, matchId)
  const sent = await sendQuizLifeline(matchId, at, id).catch((error: unknown) => (isRefusal(error) ? null : LOST))
  if (pendingLifelines.get(id) === matchId) pendingLifelines.delete(id)
  const reply = fieldsOf(sent)
  applyWalletDelta(reply)
  const now = findPlayingMatch(matchId)
  if (!now) return
  if (reply.lifeline !== id) {
    // The coins may have been spent on another phone.
    if (sent === null) void syncWallet.runAgain()
    const isOpen = now.round === at && !now.mine[at]
    // The lifeline may have been applied, or the time may have run out during the request.
    if (isOpen && (id === 'skip' || id === 'time') && (sent === LOST || serverMsUntil(now.endsAt) <= 0)) await reloadRound(now, matchId)
    return
  }
  const match = withLifelineUsed(now, id)
  // The response arrived during the next question, which has other choices.
  if (now.round !== at) {
    set({ match: { ...now, used: match.used } })
    return
  }
  const round = id === 'skip' ? parseRound(reply) : null
  if (id === 'time') set({ match: { ...match, endsAt: numberOf(reply.ends_at) ?? match.endsAt } })
  else if (id === 'cut2') set({ match: { ...match, hidden: listOf<number>(reply.hidden, 'number') ?? match.hidden } })
  else if (id === 'poll') set({ match: { ...match, poll: listOf<number>(reply.poll, 'number') } })
  else if (id === 'solve') set({ match: applyAnswerReply(match, reply, performance.now() - requestedAt) ?? match })
  else if (round) set({ match: { ...applyRound({ ...match, usedThisRound: { skip: 1 } }, round), hidden: [] } })
}

/** Uses a lifeline in a match without a server. It can be paid only with coins. */
function applyLocalLifeline(match: QuizMatch, id: LifelineId, price: number): boolean {
  const { round, questionIds, hidden, opponent } = match
  const questionId = questionIds[round]!
  const { answer: right } = questionById(questionId)
  const wrong = [0, 1, 2, 3].filter((choice) => choice !== right && !hidden.includes(choice))
  const poll = audienceOf(questionId)
  if ((id === 'cut2' && wrong.length <= 1) || (id === 'poll' && !poll)) return false
  if (!useWalletStore.getState().spendCoins(price)) return false

  const next = withLifelineUsed(match, id)
  if (id === 'time') next.endsAt += LIFELINE_TIME_MS
  else if (id === 'poll') next.poll = poll
  else if (id === 'cut2') {
    wrong.splice(Math.floor(Math.random() * wrong.length), Math.max(0, wrong.length - 2))
    next.hidden = [...hidden, ...wrong]
  } else if (id === 'solve') {
    next.assisted = match.assisted.map((helped, k) => helped || k === round)
    set({ match: { ...withOwnAnswer(next, right), revealing: true } })
    return true
  } else {
    const other = swapQuestion(questionId, questionIds, Math.random)
    next.questionIds = questionIds.map((one, k) => (k === round ? other : one))
    next.opponentRun = match.opponentRun.map((run, k) => (k === round ? botAnswer(opponent, other) : run))
    Object.assign(next, { hidden: [], poll: null, usedThisRound: { skip: 1 }, endsAt: serverNow() + QUESTION_MS })
  }
  set({ match: next })
  return true
}

function markAway(): void {
  const { match, phase } = get()
  if (!match || phase !== 'playing' || match.revealing || match.away[match.round]) return
  set({ match: { ...match, away: match.away.map((away, k) => away || k === match.round) } })
}

function nextRound(): void {
  const { match } = get()
  if (!match || match.round + 1 >= QUESTIONS) return
  const { id, next, round } = match
  const clear = { ...match, usedThisRound: {} }
  if (next?.round === round + 1) set({ match: applyRound(clear, next) })
  else if (id !== null) void fetchRound(id)
  else set({ match: { ...clear, round: round + 1, endsAt: serverNow() + QUESTION_MS, revealing: false, hidden: [], poll: null } })
}

/* The end */

function adoptResult(result: MatchResult): void {
  const { match, phase } = get()
  if (!match || match.id === null || match.result) return
  set({ match: { ...match, result, waiting: false } })
  // A user who is answering a question can finish it first.
  if (phase !== 'playing') finish()
}

function finish(): void {
  const { match, phase } = get()
  if (match && match.id !== null) finishWithServer(match)
  else if (match && phase === 'playing') finishBotMatch(match)
}

const COUNTERS = { win: 'wins', lose: 'losses', draw: 'draws' } as const

/** How a finished match changes the user's statistics. */
function statsAfter(outcome: Outcome): Partial<QuizState> {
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
  recordGame({ game: 'quiz', at: serverNow(), ...game, opponent: name, photo: photos[0] ?? '', fallback }, id ?? undefined)
}

function finishWithServer(match: QuizMatch): void {
  if (match.result && get().earned) return
  const result = ownResult(match)
  const outcome = result?.outcome
  const ended = mergeResultAnswers({ ...match, revealing: true, waiting: !outcome && !match.result?.void })
  if (!result || !outcome) {
    if (match.result || !match.live) stopFollowing(true)
    set({ phase: 'result', match: ended, earned: null })
    // The opponent may take hours, so the user no longer counts as playing.
    if (!match.result && !match.live && opened?.id === match.id) followOpponent(opened, true)
    return
  }
  const { coins, xp } = result
  const xpBefore = match.id === null ? 0 : xpBeforeMatch(match.id, xp)
  stopFollowing(true)
  if (!match.live) refreshHoldings()
  recordMatch(match, { outcome, mine: numberOf(result.correct) ?? 0, theirs: numberOf(theirResult(match)?.correct) ?? 0, coins, xp })
  set({ phase: 'result', match: ended, earned: { xpBefore, xp, coins }, ...statsAfter(outcome) })
}

/** Shows a match that had ended before it was opened. Its reward was paid long ago. */
function showResult(match: QuizMatch): void {
  const result = ownResult(match)
  set({
    phase: 'result',
    match: { ...match, revealing: true },
    earned: result?.outcome ? { xpBefore: null, xp: result.xp, coins: result.coins } : null,
  })
}

const withSeen = ({ questionIds }: QuizMatch) => ({ seen: [...new Set([...get().seen, ...questionIds])].slice(-SEEN_QUESTIONS) })

function finishBotMatch(match: QuizMatch): void {
  const { questionIds, mine, assisted, opponentRun } = match
  const tally = tallyRun(questionIds, mine, assisted)
  const theirTally = tallyRun(questionIds, opponentRun)
  const outcome = quizOutcome(tally, theirTally)
  // A guest's account may have arrived during the match. Its balances are the server's, which doesn't know this match.
  const [coins, xp] = hasSession() ? [0, 0] : [QUIZ_COINS[outcome], QUIZ_XP[outcome]]
  const earned = coins ? { xpBefore: useProgressStore.getState().xp, xp, coins } : null
  grantRewards([
    { kind: 'coin', amount: coins },
    { kind: 'xp', amount: xp },
  ])
  set({ phase: 'result', earned, ...withSeen(match), ...statsAfter(outcome) })

  const { bump, raise } = useBadgeStore.getState()
  bump('quiz.play')
  if (outcome === 'win') bump('quiz.win')
  if (tally.correct === QUESTIONS && !tally.assisted) bump('quiz.perfect')
  // A later loss must not take away a reward that is ready to be claimed.
  raise('quiz.streak', get().streak)
  useRatingStore.getState().record('quiz', tally.correct / QUESTIONS)
  if (match.cup) recordCupGame(match.cup, cupResult(match, outcome === 'win'))
  recordMatch(match, { outcome, mine: tally.correct, theirs: theirTally.correct, coins, xp })
}

/** Leaving during a match loses it, and the user was told so. Without a server, only this phone can record that. */
function forfeitBotMatch(match: QuizMatch): void {
  const { questionIds, mine, opponentRun, round } = match
  set({ ...withSeen(match), ...statsAfter('lose') })
  if (match.cup) recordCupGame(match.cup, cupResult(match, false))
  const theirs = tallyRun(questionIds.slice(0, round), opponentRun).correct
  recordMatch(match, { outcome: 'lose', mine: tallyRun(questionIds, mine).correct, theirs, coins: 0, xp: 0 })
}

const cupResult = ({ questionIds, mine, away }: QuizMatch, won: boolean) => ({
  game: 'quiz' as const,
  correct: mine.map((one, k) => isRightChoice(questionIds[k]!, one?.choice ?? NO_ANSWER)),
  ms: mine.map((one) => one?.ms ?? QUESTION_MS),
  away,
  won,
})

function quit(): void {
  const { match, phase } = get()
  const isPlaying = phase === 'playing'
  // After the last answer, or if the opponent has left, there is nothing left to lose by leaving.
  if (match && isPlaying && (match.result || (match.revealing && match.round + 1 >= QUESTIONS))) finish()
  else if (match && match.id !== null) {
    // If the players play separately, the user can still begin later.
    if (isPlaying || (match.live && phase !== 'result')) void quitQuiz(match.id, isPlaying).catch(() => {})
  } else if (match && isPlaying) forfeitBotMatch(match)
  search?.leave('keep')
  search = null
  stopFollowing()
  set({ phase: 'idle', match: null, earned: null, search: null })
}
