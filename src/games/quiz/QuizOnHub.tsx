import { useEffect } from 'react'
import { useLocation } from 'react-router'
import { useSheetLock } from '#/rewards/celebrations/sheetQueue'
import { useCoverShell } from '#/ui/kit/navigation'
import { tellTrouble } from '../platform/hub/hubSheet'
import { QuizLobby } from './QuizLobby'
import { QuizMatchScreen } from './QuizMatchScreen'
import { useQuizStore } from './quizStore'
import './quiz.css'

const TROUBLE = { offline: 'quiz.error.offline', live_only: 'quiz.error.liveOnly' } as const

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
    tellTrouble(TROUBLE[error])
    useQuizStore.setState({ error: null })
  }, [error])
  return isHere && phase !== 'idle' ? <Stage>{phase === 'lobby' || phase === 'ready' ? <QuizLobby /> : <QuizMatchScreen />}</Stage> : null
}

function Stage({ children }: { children: React.ReactNode }) {
  useCoverShell()
  useSheetLock(true)
  return <div className="quiz">{children}</div>
}
