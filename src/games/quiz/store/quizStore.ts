import { refreshGamesHub } from '../../platform/hub/refreshHub'
import { quitQuiz } from '../online/quizCalls'
import { QUESTIONS } from '../rules/quizRules'
import { answer } from './answers'
import { takeLifeline } from './lifelines'
import { adopt, cancelSearch, leaveSearch, opponentFound, start } from './opening'
import { setReady, stopFollowing } from './opponent'
import { finish, forfeitBotMatch } from './results'
import { beginPlay, markAway, nextRound } from './rounds'
import { type QuizActions, useQuizData } from './state'

export type { QuizState } from './state'

/*
 * Where to find what happens in a match, from its beginning to its end. All files change `useQuizData`, in `state`.
 *
 * - `opening`: the search for an opponent, and how a match opens.
 * - `opponent`: what the other player does, and whether both are ready.
 * - `rounds`: which question is open. `answers` and `lifelines`: what the user does with it.
 * - `results`: the result, the rewards and the statistics.
 */

function quit(): void {
  const { match, phase } = useQuizData.getState()
  const isPlaying = phase === 'playing'
  // After the last answer, or if the opponent has left, there is nothing left to lose by leaving.
  if (match && isPlaying && (match.result || (match.revealing && match.round + 1 >= QUESTIONS))) finish()
  else if (match && match.id !== null) {
    // If the players play separately, the user can still begin later.
    if (isPlaying || (match.live && phase !== 'result')) void quitQuiz(match.id, isPlaying).catch(() => {})
    // The hub, which the quiz has covered, may not list the match yet.
    else if (!match.result) void refreshGamesHub.runAgain()
  } else if (match && isPlaying) forfeitBotMatch(match)
  leaveSearch('keep')
  stopFollowing()
  useQuizData.setState({ phase: 'idle', match: null, earned: null, search: null })
}

const actions: QuizActions = {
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
  finish,
  quit,
}
for (const state of [useQuizData.getInitialState(), useQuizData.getState()]) Object.assign(state, actions)

/** The current match, with everything that the user can do in it. */
export const useQuizStore = useQuizData
