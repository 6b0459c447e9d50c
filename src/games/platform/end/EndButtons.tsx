import type { ReactNode } from 'react'
import { Button } from '#/ui/kit/Button'

export interface EndButton {
  label: string
  icon?: ReactNode
  disabled?: boolean
  onClick: () => void
}

export interface EndChoices {
  /** The loud one: play again. */
  main: EndButton
  /** Out of the game. Who only looks on may have one way alone. */
  leave?: EndButton
  /** Over them, from edge to edge: look at the game again. */
  extra?: EndButton
}

const button = ({ label, ...rest }: EndButton, variant: 'primary' | 'secondary' | 'tonal', className: string) => (
  <Button {...rest} variant={variant} size="lg" className={className}>
    {label}
  </Button>
)

/** What one can do after a match. */
export const EndButtons = ({ main, leave, extra }: EndChoices) => (
  <div className="flex flex-col gap-2.5">
    {extra && button(extra, 'tonal', 'w-full')}
    <div className="flex gap-2.5">
      {leave && button(leave, 'secondary', 'min-w-0 flex-1 px-3')}
      {button(main, 'primary', 'min-w-0 flex-[1.5] px-3')}
    </div>
  </div>
)
