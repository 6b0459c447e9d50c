import { Eye } from 'lucide-react'
import { useNow } from '#/core/clock/useNow'
import { useNum, useT } from '#/core/i18n/hooks'
import { DAY } from '#/lib/time'
import { cn } from '#/ui/kit/cn'
import { QUEUE_BAR_SEGMENTS } from './ticketTexts'

interface QueueCardProps {
  ahead: number
  /** Until when a member of the support team is reading the ticket. */
  readingUntil: number | null
  /** How many hours a reply usually takes. */
  hours: number
  priority: boolean
}

/** The position of a ticket in the queue. */
export function QueueCard({ ahead, readingUntil, hours, priority }: QueueCardProps) {
  const t = useT()
  const num = useNum()
  const now = useNow(DAY, readingUntil)
  const isRead = readingUntil !== null && readingUntil > now
  const headline = isRead ? t('ticket.reading') : ahead ? t('ticket.ahead', { n: num(ahead) }) : t('ticket.ahead.none')
  return (
    <div className="flex flex-col gap-2.5">
      <p role="status" className={cn('h3 flex items-center gap-2', isRead && 'text-brand')}>
        {isRead && <Eye aria-hidden="true" size={18} />}
        {headline}
      </p>
      <div aria-hidden="true" className={cn('flex gap-1 transition-opacity', isRead && 'opacity-35')}>
        {Array.from({ length: QUEUE_BAR_SEGMENTS }, (_, k) => (
          <span
            // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the segment
            key={k}
            className={cn(
              'h-1.5 flex-1 rounded-full transition-colors duration-[220ms] in-data-[perf=lite]:transition-none',
              k < ahead ? 'bg-brand' : 'bg-surface-3',
            )}
          />
        ))}
      </div>
      <p className="small text-ink-muted">{t(priority ? 'support.eta.priority' : 'support.eta.standard', { h: num(hours) })}</p>
    </div>
  )
}
