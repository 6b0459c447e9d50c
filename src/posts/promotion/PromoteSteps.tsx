import { Check, TrendingUp } from 'lucide-react'
import { useT } from '#/core/i18n/hooks'
import { cn } from '#/ui/kit/cn'

const STEPS = ['publish', 'review', 'explore', 'promote'] as const

/** The steps from publishing a post to its promotion. `done`: how many are completed. */
export function PromoteSteps({ done, label }: { done: number; label: string }) {
  const t = useT()
  return (
    <ol aria-label={label} className="flex w-full">
      {STEPS.map((step, k) => (
        <li key={step} aria-current={k === done ? 'step' : undefined} className="relative flex flex-1 flex-col items-center gap-1.5">
          {k > 0 && (
            <span aria-hidden="true" className={cn('-start-1/2 absolute top-3 h-0.5 w-full', k <= done ? 'bg-brand' : 'bg-line-strong')} />
          )}
          <span
            className={cn(
              'relative grid size-6.5 place-items-center rounded-full',
              k < done ? 'bg-brand text-on-brand' : k === done ? 'border-2 border-brand bg-surface' : 'bg-surface-3 text-ink-faint',
            )}
          >
            {k < done && <Check size={14} strokeWidth={3} />}
            {k === done && <span className="size-2 rounded-full bg-brand" />}
            {k > done && step === 'promote' && <TrendingUp size={14} className="mirror" />}
          </span>
          <span className={cn('tiny', k === done ? 'font-bold text-brand' : 'text-ink-muted')}>{t(`promote.step.${step}`)}</span>
        </li>
      ))}
    </ol>
  )
}
