import type { ComponentProps } from 'react'
import { Button } from '#/ui/kit/Button'
import { cn } from '#/ui/kit/cn'
import { useSettled } from '#/ui/kit/useSettled'

interface PayButtonProps extends ComponentProps<typeof Button> {
  /** What a tap buys and for how much. */
  buys: string
}

/**
 * A button that spends without a further question. It takes no taps in the moment after it has come, or buys something else: the second of a
 * double tap was meant for what stood there before.
 */
export function PayButton({ buys, className, ...button }: PayButtonProps) {
  const settled = useSettled(buys, '')
  return <Button {...button} className={cn(className, !settled && 'pointer-events-none')} />
}
