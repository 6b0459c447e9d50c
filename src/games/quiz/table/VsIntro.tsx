/*
 * Runs a single timetable on mount: the digits 3, 2 and 1, each with a vibration and a sound, then
 * `onPart`, then `onDone`. The clash graphic gets its duration and impact from the same timetable,
 * which keeps it in step with the digits. The players don't move apart by themselves: `onPart`
 * reports the moment, and the parent answers by setting `parting`, which switches the styles.
 */
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { introTiming } from '#/core/rules/quizTiming'
import { playSfx } from '#/core/sound/sfx'
import type { Identity } from '#/people/person'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { useReducedMotion } from '#/ui/kit/animation/useReducedMotion'
import { cn } from '#/ui/kit/cn'
import { ReelFrame } from '../../platform/match/ReelFrame'
import { QuizClash } from './QuizClash'

interface VsIntroProps {
  me: Identity
  them: Identity
  /** How this match is played, shown below the opponent's name. */
  note: string
  /** The players move apart to their sides and reveal the screen behind them. */
  parting: boolean
  onPart: () => void
  onDone: () => void
}

/** The intro of a match: the two players appear, followed by a countdown from three. */
export function VsIntro({ me, them, note, parting, onPart, onDone }: VsIntroProps) {
  const t = useT()
  const num = useNum()
  const calm = useReducedMotion()
  // Kept in state so that the renders caused by each digit don't move the start of the graphic.
  const [startedAt] = useState(() => performance.now())
  // Fixed at mount. Reduced motion passes 200 instead of 620, but a change of that setting during
  // the intro has no effect. The stable object also keeps the effect below from starting over.
  const [timing] = useState(() => introTiming(calm ? 200 : 620))
  const [digit, setDigit] = useState<number | null>(null)
  // The parent may pass new functions on each render. Effect events call the latest ones without
  // being dependencies, so the timers aren't restarted.
  const handlePart = useEffectEvent(onPart)
  const done = useEffectEvent(onDone)

  useEffect(() => {
    const { digits, total } = timing
    // Returns the step instead of running it, so the list below can hold it until its time comes.
    const showDigit = (shown: number, feel: 'match' | 'medium' | 'launch', sound: 'vs' | 'tap') => () => {
      setDigit(shown)
      haptic(feel)
      playSfx(sound)
    }
    const steps: [at: number, step: () => void][] = [
      [digits[0], showDigit(3, 'match', 'vs')],
      [digits[1], showDigit(2, 'medium', 'tap')],
      [digits[2], showDigit(1, 'launch', 'tap')],
      [timing.part, () => handlePart()],
      [total, () => done()],
    ]
    // All steps are scheduled from the same moment rather than one after another, so a late step
    // doesn't push back those after it.
    const timers = steps.map(([at, step]) => setTimeout(step, at))
    // Clears the whole list on unmount, so neither callback fires once the intro is gone.
    return () => timers.forEach(clearTimeout)
  }, [timing])

  return (
    <div
      data-theme="dark"
      className={cn('quiz-intro flex min-h-0 flex-col items-center justify-center text-ink', calm && 'is-calm', parting && 'is-parting')}
    >
      <div className="quiz-night">
        <QuizClash startAt={startedAt} duration={timing.total} impactAt={timing.impact} />
      </div>
      <div className={cn('relative flex w-full max-w-110 items-start justify-between px-3', calm && 'is-calm', parting && 'is-parting')}>
        <Side person={me} name={t('quiz.you')} className="is-me" />
        {/* biome-ignore lint/a11y/useSemanticElements: an `hr` would draw a line */}
        <span role="separator" aria-label={t('quiz.vs')} className="w-20 shrink-0" />
        <Side person={them} note={note} className="is-them" />
      </div>
      <div className="quiz-count relative mt-4 h-16" aria-live="assertive">
        {digit !== null && (
          <span key={digit} className="quiz-digit">
            {num(digit)}
          </span>
        )}
      </div>
    </div>
  )
}

const Side = ({ person, name, note, className }: { person: Identity; name?: string; note?: ReactNode; className: string }) => (
  <div className={cn('quiz-side flex w-32 flex-col items-center gap-2 text-center', className)}>
    <ReelFrame>
      <PersonAvatar person={person} size="xl" eager className="block" />
    </ReelFrame>
    <PersonName person={name ? { ...person, name } : person} className="h2" />
    {note && <span className="small -mt-1.5 text-ink-muted">{note}</span>}
  </div>
)
