import { cn } from '#/ui/kit/cn'

interface EndWordProps {
  lost: boolean
  /** `h2` on a sheet: the screen below it has a heading of its own. */
  as?: 'h1' | 'h2'
  className?: string
  children: string
}

/** "You won", "You lost": one look in every game. */
export const EndWord = ({ lost, as: Heading = 'h1', className, children }: EndWordProps) => (
  <Heading className={cn('text-center font-bold text-[28px] leading-10', lost && 'text-ink-muted', className)}>{children}</Heading>
)
