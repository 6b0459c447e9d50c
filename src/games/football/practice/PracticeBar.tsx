/*
 * Draws the top bar of the practice from the current step. During the drills it shows a row of
 * dots and a skip button, and in the match the score and the remaining seconds. Once the step is
 * `done`, only the button to leave remains. The bar keeps no state and passes both taps to its
 * parent.
 */
import { X } from 'lucide-react'
import { useNum, useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { PRACTICE_DRILLS } from './drills'
import type { PracticeView } from './Practice'

// No blur here, because the pitch below moves.
const KEY = 'over-photo grid h-11 place-items-center rounded-full transition-transform active:scale-95'

interface PracticeBarProps {
  view: Pick<PracticeView, 'step' | 'state' | 'seconds'>
  onLeave: () => void
  onSkip: () => void
}

/** The progress of the practice, with buttons to leave or skip. */
export function PracticeBar({ view: { step, state, seconds }, onLeave, onSkip }: PracticeBarProps) {
  const t = useT()
  const num = useNum()
  // Also narrows `step` to a number for the label, where `step + 1` turns the index into a count
  // from 1.
  const drilling = typeof step === 'number'
  // The `null` after the drills adds a dot for the match, which the spoken total leaves out. At
  // step 2, dots 0 and 1 are filled, dot 2 is wide, and dots 3 and 4 are faint, while the label
  // says 3 of 4. Without a skip button, an empty span as wide as the leave button keeps the score
  // in the middle.
  return (
    <header
      data-fresh={step}
      className="absolute inset-x-0 top-[var(--kv-safe-top)] mx-auto flex min-h-15 max-w-160 items-center justify-between px-3.5"
    >
      <PlainButton aria-label={t('football.practice.leave')} className={cn(KEY, 'w-11')} onClick={onLeave}>
        <X size={21} />
      </PlainButton>
      {drilling && (
        <div
          role="img"
          aria-label={t('football.practice.step', { n: num(step + 1), total: num(PRACTICE_DRILLS.length) })}
          className="flex items-center gap-1.5 over-photo rounded-full px-3.5 py-2.5"
        >
          {[...PRACTICE_DRILLS, null].map((drill, k) => (
            <i
              key={drill?.id ?? 'match'}
              className={cn(
                'h-2 rounded-full transition-[width,background-color] duration-300 ease-kv',
                k === step ? 'w-6 bg-white' : 'w-2',
                k < step && 'bg-brand',
                k > step && 'bg-white/30',
              )}
            />
          ))}
        </div>
      )}
      {step === 'match' && (
        <p className="flex min-h-11 items-center gap-2 over-photo rounded-full px-5 font-bold text-[22px] tabular-nums">
          <span className="text-[color-mix(in_srgb,var(--kv-pitch-blue)_60%,white)]">{num(state.score.a)}</span>
          <span className="opacity-60">–</span>
          <span className="text-[color-mix(in_srgb,var(--kv-pitch-red)_60%,white)]">{num(state.score.b)}</span>
          <span className="opacity-60">·</span>
          <span className={cn('min-w-7 text-center', seconds <= 10 && 'text-gold')}>{num(seconds)}</span>
        </p>
      )}
      {drilling ? (
        <PlainButton className={cn(KEY, 'small px-4 font-bold')} onClick={onSkip}>
          {t('football.practice.skip')}
        </PlainButton>
      ) : (
        <span className="w-11" />
      )}
    </header>
  )
}
