import { useEffect } from 'react'
import { useLocation } from 'react-router'
import type { TextKey } from '#/ui/i18n/translate'
import { useCoverShell } from '#/ui/kit/navigation'
import { tellTrouble } from '../platform/hub/hubSheet'
import { QuizLobby } from './QuizLobby'
import { QuizMatchScreen } from './QuizMatchScreen'
import { useQuizStore } from './quizStore'
import './quiz.css'

const TROUBLE: Partial<Record<string, TextKey>> = {
  offline: 'quiz.error.offline',
  live_only: 'quiz.error.liveOnly',
  bank_empty: 'quiz.error.bank',
}
const troubleOf = (error: string): TextKey => (error.startsWith('cup_') ? 'quiz.error.cup' : (TROUBLE[error] ?? 'quiz.error.other'))

/** The quiz, which lies over the games tab and ends when the person leaves that. */
export function QuizOnHub() {
  const phase = useQuizStore((quiz) => quiz.phase)
  const error = useQuizStore((quiz) => quiz.error)
  const isHere = useLocation().pathname === '/game'
  useEffect(() => {
    if (!isHere && phase !== 'idle') useQuizStore.getState().quit()
  }, [isHere, phase])
  useEffect(() => {
    if (!error) return
    tellTrouble(troubleOf(error))
    useQuizStore.setState({ error: null })
  }, [error])
  return isHere && phase !== 'idle' ? <Stage>{phase === 'lobby' || phase === 'ready' ? <QuizLobby /> : <QuizMatchScreen />}</Stage> : null
}

function Stage({ children }: { children: React.ReactNode }) {
  useCoverShell()
  return <div className="quiz">{children}</div>
}
