import { ChevronDown } from 'lucide-react'
import { useId } from 'react'
import { useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import type { Faq } from './faqEntries'

interface FaqItemProps {
  entry: Faq
  open: boolean
  onToggle: () => void
}

/** A question in a `ListGroup`. A tap shows its answer. */
export function FaqItem({ entry, open, onToggle }: FaqItemProps) {
  const t = useT()
  const answer = useId()
  return (
    <div>
      <h3>
        <PlainButton
          aria-expanded={open}
          aria-controls={open ? answer : undefined}
          className="h3 flex min-h-13 w-full items-center gap-3 px-4 py-2.5 text-start focus-visible:-outline-offset-2"
          feel="select"
          onClick={onToggle}
        >
          <span className="flex-1 text-pretty">{t(entry.q)}</span>
          <ChevronDown
            aria-hidden="true"
            size={18}
            className={cn('shrink-0 text-ink-faint transition-transform duration-200 ease-kv', open && 'rotate-180')}
          />
        </PlainButton>
      </h3>
      {open && (
        <p id={answer} className="text-pretty px-4 pb-4 text-ink-muted">
          {t(entry.a)}
        </p>
      )}
    </div>
  )
}
