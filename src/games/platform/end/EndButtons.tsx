import type { ReactNode } from 'react'
import { Button } from '#/ui/kit/buttons/Button'

export interface EndButton {
  label: string
  icon?: ReactNode
  disabled?: boolean
  onClick: () => void
}

export interface EndChoices {
  /** The primary button: play again. */
  main: EndButton
  /** Leaves the game. Spectators may have only the primary button. */
  leave?: EndButton
  /** A full-width button above the others: look at the game again, or find another opponent. */
  extra?: EndButton
  /** A note above the buttons, such as who is waiting. */
  note?: string | null
}

/** A long label is truncated, not wrapped. */
const endButton = ({ label, ...rest }: EndButton, variant: 'primary' | 'secondary' | 'tonal', className: string) => (
  <Button {...rest} variant={variant} size="lg" className={className}>
    <span className="min-w-0 truncate">{label}</span>
  </Button>
)

const EndNote = ({ children }: { children: ReactNode }) => (
  <p role="status" className="small text-balance text-center font-medium text-ink-muted empty:hidden">
    {children}
  </p>
)

/** The user's choices after a match. */
export const EndButtons = ({ main, leave, extra, note }: EndChoices) => (
  <div className="flex flex-col gap-2.5">
    <EndNote>{note}</EndNote>
    {extra && endButton(extra, 'tonal', 'w-full')}
    <div className="flex gap-2.5">
      {endButton(main, 'primary', 'min-w-0 flex-[1.5] px-3')}
      {leave && endButton(leave, 'secondary', 'min-w-0 flex-1 px-3')}
    </div>
  </div>
)
