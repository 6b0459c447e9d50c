import { serverMsUntil, serverNow } from '#/core/clock/serverClock'
import { isRefusal } from '#/core/net/request/apiErrors'
import { QUESTION_MS } from '#/core/rules/quizTiming'
import { fieldsOf, listOf, numberOf } from '#/lib/readFields'
import { orElse } from '#/lib/rethrowBug'
import { GEM_WORTH } from '#/rewards/reward'
import { applyWalletDelta, balancesOf, syncWallet, useWalletStore } from '#/rewards/walletStore'
import { botAnswer, swapQuestion } from '../bot/botPlayers'
import { sendQuizLifeline } from '../online/quizCalls'
import { audienceOf } from '../rules/questionBank'
import { questionById } from '../rules/questionCache'
import { applyAnswerReply, applyRound, lifelinePrice, NO_ANSWER, parseRound, type QuizMatch } from '../rules/quizMatch'
import { LIFELINE_TIME_MS, type LifelineId, lifelineById } from '../rules/quizRules'
import { fetchRound, LOST, withOwnAnswer } from './rounds'
import { findPlayingMatch, useQuizData } from './state'

const { getState: get, setState: set } = useQuizData

export function takeLifeline(id: LifelineId): boolean {
  const { match, phase } = get()
  if (!match || phase !== 'playing' || match.revealing) return false
  const lifeline = lifelineById(id)
  const price = lifelinePrice(match, lifeline)
  // While an answer is on its way, the server would already use the lifeline for the next question.
  if ((match.used[id] ?? 0) >= lifeline.cap || match.mine[match.round]) return false
  if (match.id === null) return applyLocalLifeline(match, id, price)
  const { coin, gem } = balancesOf(useWalletStore.getState())
  if (pendingLifelines.get(id) === match.id || !match.questionIds[match.round] || coin + GEM_WORTH * gem < price) return false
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
export const isLifelinePending = ({ id }: QuizMatch, choice: number): boolean =>
  id !== null && (pendingLifelines.get('skip') === id || (choice === NO_ANSWER && pendingLifelines.get('time') === id))

/** It isn't known what happened to the open question, so it is read again. Until then, nothing can be answered. */
function reloadRound(match: QuizMatch, id: number): Promise<void> {
  set({ match: { ...match, questionIds: match.questionIds.with(match.round, ''), endsAt: 0 } })
  return fetchRound(id)
}

async function requestLifeline(matchId: number, at: number, id: LifelineId): Promise<void> {
  const requestedAt = performance.now()
  pendingLifelines.set(id, matchId)
  const sent = await sendQuizLifeline(matchId, at, id).catch((error: unknown) => (isRefusal(error) ? null : orElse(LOST)(error)))
  if (pendingLifelines.get(id) === matchId) pendingLifelines.delete(id)
  const reply = fieldsOf(sent)
  applyWalletDelta(reply, requestedAt)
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
    next.questionIds = questionIds.with(round, other)
    next.opponentRun = match.opponentRun.map((run, k) => (k === round ? botAnswer(opponent, other) : run))
    Object.assign(next, { hidden: [], poll: null, usedThisRound: { skip: 1 }, endsAt: serverNow() + QUESTION_MS })
  }
  set({ match: next })
  return true
}
