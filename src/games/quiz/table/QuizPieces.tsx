import type { ReactNode, RefObject } from 'react'
import { useDigits, useLocale, useT } from '#/core/i18n/hooks'
import type { Identity } from '#/people/person'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { cn } from '#/ui/kit/cn'
import { ReactionOverlay } from '../../platform/reactions/ReactionOverlay'
import type { PipMark } from '../rules/quizMatch'
import type { Said, Utterances } from './useQuizReactions'

/** The results of one player, one dot per answer. */
export const QuizPips = ({ pips, className }: { pips: readonly PipMark[]; className?: string }) => (
  <span aria-hidden="true" className={cn('quiz-pips', className)}>
    {pips.map((pip, k) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the question
      <i key={k} className={`is-${pip}`} />
    ))}
  </span>
)

/** A phrase that a player has sent, above or below their face. */
export function QuizSayBubble({ said, end, below }: { said: Said | null; end?: boolean; below?: boolean }) {
  if (!said) return null
  return (
    <span key={said.n} role="status" className={cn('quiz-say passes', end && 'is-end', below && 'is-below')}>
      {said.text}
    </span>
  )
}

interface QuizFaceProps {
  person: Identity
  size: number
  said?: Utterances
  /** Where reactions land. */
  face?: RefObject<HTMLSpanElement | null>
  children?: ReactNode
}

/** A player's face in the colour of their side, with their reactions over it. */
export const QuizAvatar = ({ person, size, said, face, children }: QuizFaceProps) => (
  <span ref={face} className="quiz-face">
    <PersonAvatar person={person} size={size} eager className="block" />
    {children}
    {said && <ReactionOverlay items={said.bursts} />}
  </span>
)

/** Formats a time in seconds, with one decimal. */
export function useQuizSeconds(): (ms: number) => string {
  const t = useT()
  const digits = useDigits()
  return (ms) => t('quiz.sec', { n: digits(Math.round(ms / 100) / 10) })
}

/** Stands for an unknown value. */
export const useQuestionMark = () => (useLocale() === 'fa' ? '؟' : '?')
