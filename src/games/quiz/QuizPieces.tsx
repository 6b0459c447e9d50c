import type { ReactNode, RefObject } from 'react'
import type { Person } from '#/people/person'
import { useDigits, useLocale, useT } from '#/ui/i18n/hooks'
import { PersonFace } from '#/ui/identity/PersonFace'
import { cn } from '#/ui/kit/cn'
import { ReactionOverlay } from '../platform/reactions/ReactionOverlay'
import type { PipMark } from './quizMatch'
import type { Said, Utterances } from './useQuizReactions'

/** How one side's answers went, a dot each. */
export const QuizPips = ({ pips, className }: { pips: readonly PipMark[]; className?: string }) => (
  <span aria-hidden="true" className={cn('quiz-pips', className)}>
    {pips.map((pip, k) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: each is a question
      <i key={k} className={`is-${pip}`} />
    ))}
  </span>
)

/** What somebody says, over their face or below it. */
export function QuizSayBubble({ said, end, below }: { said: Said | null; end?: boolean; below?: boolean }) {
  if (!said) return null
  return (
    <span key={said.n} role="status" className={cn('quiz-say', end && 'is-end', below && 'is-below')}>
      {said.text}
    </span>
  )
}

interface QuizFaceProps {
  person: Person
  size: number
  said?: Utterances
  /** Where thrown faces arrive. */
  face?: RefObject<HTMLSpanElement | null>
  children?: ReactNode
}

/** A player's face in the colour of their side, with what they throw over it. */
export const QuizFace = ({ person, size, said, face, children }: QuizFaceProps) => (
  <span ref={face} className="quiz-face">
    <PersonFace person={person} size={size} eager className="block" />
    {children}
    {said && <ReactionOverlay items={said.bursts} />}
  </span>
)

/** A time in seconds, to a tenth. */
export function useQuizSeconds(): (ms: number) => string {
  const t = useT()
  const digits = useDigits()
  return (ms) => t('quiz.sec', { n: digits(Math.round(ms / 100) / 10) })
}

/** Stands for what isn't known yet. */
export const useQuestionMark = () => (useLocale() === 'fa' ? '؟' : '?')
