import { fieldsOf } from '#/lib/readFields'
import type { GameMatch, MatchResult } from '../../platform/match/gameMatch'
import { markMatchPlaying } from '../../platform/match/playedMatch'
import { unwatchMatchChannel, watchMatchChannel } from '../../platform/match/transport'
import { followQuiz } from '../online/followQuiz'
import { sendQuizReady } from '../online/quizCalls'
import { type QuizMatch, withPips, withTheirAnswer, withTheirLifeline } from '../rules/quizMatch'
import { isCurrent, useQuizData } from './state'

const { getState: get, setState: set } = useQuizData

type OnResult = (result: MatchResult) => void

/** The match as the server sent it when it was opened. */
let opened: GameMatch | null = null
/** The match for which the user has confirmed that they are ready. */
let readyFor: number | null = null
let stop: (isOver?: boolean) => void = () => {}

/** `isOver`: the user has nothing left to play. */
export const stopFollowing = (isOver?: boolean): void => stop(isOver)

/** The user takes their seat in a match from the server. If both play at the same time, the opponent may leave before it begins. */
export function takeSeat(sent: GameMatch, isLive: boolean, onResult: OnResult): void {
  opened = sent
  if (isLive) followOpponent(sent, false, onResult)
  else {
    // Even with hours to play, leaving the quiz gives it up.
    const leaveSeat = markMatchPlaying(sent, false)
    // The opponent may be there, too, and send reactions.
    watchMatchChannel(sent.id)
    stop = (isOver) => {
      unwatchMatchChannel(sent.id)
      leaveSeat(isOver)
    }
  }
}

/** The user has finished, and waits for the result of an opponent who plays at another time. */
export function watchOpponent(id: number, onResult: OnResult): void {
  if (opened?.id === id) followOpponent(opened, true, onResult)
}

function followOpponent(sent: GameMatch, watch: boolean, onResult: OnResult): void {
  const { id } = sent
  const updateMatch = (change: (match: QuizMatch) => QuizMatch) => set(({ match }) => (match?.id === id ? { match: change(match) } : {}))
  stop = followQuiz(sent, watch, {
    onReady: () => readyFor === id && isCurrent(id) && setReady(true),
    onAnswered: (round, ok, ms) => updateMatch((match) => withTheirAnswer(match, round, ok, ms)),
    onLifeline: (round, lifeline) => updateMatch((match) => withTheirLifeline(match, round, lifeline)),
    onMatch: (now) => updateMatch((match) => withPips(match, now)),
    onResult: (result) => isCurrent(id) && onResult(result),
  })
}

export function setReady(force = false): void {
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
