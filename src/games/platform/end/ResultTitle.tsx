import { cn } from '#/ui/kit/cn'

interface EndWordProps {
  lost: boolean
  /** `h2` on a sheet, because the screen below has its own heading. */
  as?: 'h1' | 'h2'
  className?: string
  children: string
}

/** The result, such as "You won". It looks the same in every game. */
export const ResultTitle = ({ lost, as: Heading = 'h1', className, children }: EndWordProps) => (
  <Heading className={cn('text-center font-bold text-[28px] leading-10', lost && 'text-ink-muted', className)}>{children}</Heading>
)
