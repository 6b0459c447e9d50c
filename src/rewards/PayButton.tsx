import type { ComponentProps } from 'react'
import { Button } from '#/ui/kit/buttons/Button'

interface PayButtonProps extends ComponentProps<typeof Button> {
  /** Identifies the item and its price, and changes with them. */
  buys: string
}

/**
 * A button that spends coins or gems without asking for confirmation. The second tap of a double tap is ignored, because it was meant for
 * the previous content.
 */
export const PayButton = ({ buys, ...button }: PayButtonProps) => <Button {...button} data-pays={buys} />
