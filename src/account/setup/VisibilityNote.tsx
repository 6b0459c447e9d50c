import { Globe, Info, Lock } from 'lucide-react'
import { cn } from '#/ui/kit/cn'

const ICONS = { public: Globe, private: Lock, info: Info }

interface VisibilityNoteProps {
  /** The visibility of the field, which determines the icon. */
  kind: keyof typeof ICONS
  children: string
  className?: string
}

/** A note beside a field about who can see its content. */
export function VisibilityNote({ kind, children, className }: VisibilityNoteProps) {
  const Icon = ICONS[kind]
  return (
    <p
      className={cn(
        'tiny flex gap-2.5 rounded-field px-3.5 py-2.5 text-pretty leading-[1.8]',
        kind === 'private' ? 'bg-success-soft text-success' : 'bg-fill text-ink-muted',
        className,
      )}
    >
      <Icon size={15} aria-hidden="true" className="mt-0.5 shrink-0" />
      {children}
    </p>
  )
}
