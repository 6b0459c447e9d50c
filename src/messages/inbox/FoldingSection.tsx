import { ChevronDown } from 'lucide-react'
import { type ReactNode, useId, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { Card } from '#/ui/kit/Card'
import { cn } from '#/ui/kit/cn'
import { IconTile } from '#/ui/kit/IconTile'
import { Rise } from '#/ui/kit/Rise'
import type { Tone } from '#/ui/kit/tones'

interface FoldingSectionProps {
  icon: ReactNode
  tone: Tone
  title: string
  hint: string
  children: ReactNode
}

/** Conversations that are kept out of the way until somebody looks for them. */
export function FoldingSection({ icon, tone, title, hint, children }: FoldingSectionProps) {
  const id = useId()
  const [open, setOpen] = useState(false)
  return (
    <section>
      <Card className="overflow-hidden">
        <button
          type="button"
          aria-expanded={open}
          aria-controls={id}
          className="flex min-h-15.5 w-full items-center gap-3 px-3 py-2 text-start"
          onClick={() => {
            haptic('select')
            setOpen(!open)
          }}
        >
          <IconTile tone={tone}>{icon}</IconTile>
          <span className="min-w-0 flex-1">
            <span className="h3 block truncate">{title}</span>
            <span className="tiny block truncate text-ink-muted">{hint}</span>
          </span>
          <ChevronDown aria-hidden="true" size={18} className={cn('shrink-0 text-ink-faint transition-transform', open && 'rotate-180')} />
        </button>
      </Card>
      <div id={id} hidden={!open}>
        {open && <Rise className="pt-2">{children}</Rise>}
      </div>
    </section>
  )
}
