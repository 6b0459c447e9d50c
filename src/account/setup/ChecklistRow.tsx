import { Check, ChevronRight, Clock } from 'lucide-react'
import { useNum, useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import type { ChecklistItem } from './profileChecklist'

interface ChecklistRowProps {
  index: number
  item: ChecklistItem
  /** Whether this is the next step. */
  current: boolean
  title: string
  sub: string
  onOpen: () => void
}

export function ChecklistRow({ index, item: { done, pending }, current, title, sub, onOpen }: ChecklistRowProps) {
  const t = useT()
  const num = useNum()
  return (
    <PlainButton
      className={cn('flex min-h-16 w-full items-center gap-3 px-3.5 py-2.5 text-start', current ? 'bg-brand-soft' : 'active:bg-fill')}
      feel="select"
      onClick={onOpen}
    >
      <span
        className={cn(
          'small grid size-8 shrink-0 place-items-center rounded-full font-bold',
          done
            ? 'bg-success text-surface'
            : pending
              ? 'bg-warning-soft text-warning'
              : current
                ? 'bg-brand text-on-brand'
                : 'border-[1.5px] border-line-strong text-ink-faint',
        )}
      >
        {done ? <Check size={17} strokeWidth={3} /> : pending ? <Clock size={17} /> : num(index)}
      </span>
      <span className="min-w-0 flex-1">
        <span className={cn('h3 block', done && 'text-ink-muted')}>{title}</span>
        <span className="tiny block text-pretty text-ink-muted leading-[1.7]">{pending ? t('complete.pending') : sub}</span>
      </span>
      {done ? (
        <span className="tiny font-medium text-success">{t('complete.done')}</span>
      ) : (
        <ChevronRight size={18} aria-hidden="true" className={cn('mirror shrink-0', current ? 'text-brand' : 'text-ink-faint')} />
      )}
    </PlainButton>
  )
}
