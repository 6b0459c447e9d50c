import { type ReactNode, useEffect, useRef } from 'react'
import { useLocation } from 'react-router'
import type { TextKey } from '#/core/i18n/translate'
import { FAILURE_TEXTS } from '#/core/net/request/failure'
import { useFocusTrap } from '#/ui/kit/sheets/trapFocus'
import { focusHeading } from '#/ui/navigation/focusHeading'
import { useCoverShell } from '#/ui/navigation/navigation'
import { showHubError } from '../platform/hub/hubSheet'
import { QuizLobby } from './lobby/QuizLobby'
import { type QuizState, useQuizStore } from './store/quizStore'
import { QuizMatchScreen } from './table/QuizMatchScreen'
import './quiz.css'

const ERROR: Record<NonNullable<QuizState['error']>, TextKey> = {
  ...FAILURE_TEXTS,
  refused: 'quiz.error.other',
  live_only: 'quiz.error.liveOnly',
  forgotten: 'lobby.search.ended',
  bank_empty: 'quiz.error.bank',
  cup_not_entered: 'quiz.error.cup',
  cup_refused: 'lobby.cup.refused',
}

/** The quiz, which covers the games tab and ends when the user leaves the tab. */
export function QuizOnHub() {
  const phase = useQuizStore((quiz) => quiz.phase)
  const error = useQuizStore((quiz) => quiz.error)
  const isHere = useLocation().pathname === '/game'
  useEffect(() => {
    if (!isHere && phase !== 'idle') useQuizStore.getState().quit()
  }, [isHere, phase])
  useEffect(() => {
    if (!error) return
    showHubError(ERROR[error], isHere)
    useQuizStore.setState({ error: null })
  }, [error, isHere])
  if (!isHere || phase === 'idle') return null
  const waits = phase === 'lobby' || phase === 'ready'
  return <Stage scene={waits ? 'lobby' : phase === 'result' ? 'end' : 'match'}>{waits ? <QuizLobby /> : <QuizMatchScreen />}</Stage>
}

interface StageProps {
  /** The current scene. A new one resets the focus. */
  scene: 'lobby' | 'match' | 'end'
  children: ReactNode
}

function Stage({ scene, children }: StageProps) {
  const stage = useRef<HTMLDivElement>(null)
  useCoverShell()
  useFocusTrap(stage)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the focused element has disappeared with the previous scene
  useEffect(() => {
    if (!stage.current!.querySelector(':focus')) focusHeading(stage.current!)
  }, [scene])
  return (
    <div ref={stage} tabIndex={-1} className="quiz outline-none">
      {children}
    </div>
  )
}
