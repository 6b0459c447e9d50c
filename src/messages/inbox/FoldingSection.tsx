import { ChevronDown } from 'lucide-react'
import { type ReactNode, useId, useState } from 'react'
import type { Person } from '#/people/person'
import { AvatarGroup } from '#/ui/identity/AvatarGroup'
import { photoOf } from '#/ui/identity/someone'
import { Rise } from '#/ui/kit/animation/Rise'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Card } from '#/ui/kit/Card'
import { cn } from '#/ui/kit/cn'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import type { Tone } from '#/ui/kit/tones'

interface FoldingSectionProps {
  icon: ReactNode
  tone: Tone
  title: string
  hint: string
  /** The people inside, shown while the section is closed. */
  faces?: readonly Person[]
  /** The section opens by itself when this becomes true. Only the user closes it. */
  opens?: boolean
  children: ReactNode
}

/** Conversations that stay out of the way until the user looks for them. */
export function FoldingSection({ icon, tone, title, hint, faces = [], opens = false, children }: FoldingSectionProps) {
  const id = useId()
  const [open, setOpen] = useState(opens)
  const [opened, setOpened] = useState(opens)
  if (opens !== opened) {
    setOpened(opens)
    if (opens) setOpen(true)
  }
  return (
    <section>
      <Card className="overflow-hidden">
        <PlainButton
          aria-expanded={open}
          aria-controls={id}
          className="flex min-h-15.5 w-full items-center gap-3 px-3 py-2 text-start"
          feel="select"
          onClick={() => setOpen(!open)}
        >
          <IconTile tone={tone}>{icon}</IconTile>
          <span className="min-w-0 flex-1">
            <span className="h3 block truncate">{title}</span>
            <span className="tiny block truncate text-ink-muted">{hint}</span>
          </span>
          {!open && faces.length > 0 && (
            <AvatarGroup
              size={28}
              total={Math.min(3, faces.length)}
              items={faces.map((person) => ({ src: photoOf(person), fallback: person.fallback }))}
            />
          )}
          <ChevronDown aria-hidden="true" size={18} className={cn('shrink-0 text-ink-faint transition-transform', open && 'rotate-180')} />
        </PlainButton>
      </Card>
      <div id={id} hidden={!open}>
        {open && <Rise className="pt-2">{children}</Rise>}
      </div>
    </section>
  )
}
