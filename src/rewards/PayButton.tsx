import type { ComponentProps } from 'react'
import { Button } from '#/ui/kit/Button'

interface PayButtonProps extends ComponentProps<typeof Button> {
  /** What a tap buys and for how much. */
  buys: string
}

/** A button that spends without a further question. The second of a double tap was meant for what stood there before, and doesn't pay. */
export const PayButton = ({ buys, ...button }: PayButtonProps) => <Button {...button} data-pays={buys} />
