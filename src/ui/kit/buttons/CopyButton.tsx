import { Check, Copy } from 'lucide-react'
import type { ComponentProps } from 'react'
import { useT } from '#/core/i18n/hooks'
import { Button } from './Button'
import { useCopy } from './useCopy'

interface CopyButtonProps extends Omit<ComponentProps<typeof Button>, 'onClick' | 'icon' | 'children' | 'onCopy'> {
  /** The text to copy. While it is empty, the button is disabled. */
  text: string
  label: string
  /** Shows only the icon. */
  bare?: boolean
  onCopy?: (done: boolean) => void
}

/** Copies the text, and confirms that for a moment. */
export function CopyButton({ text, label, bare = false, disabled, onCopy, ...rest }: CopyButtonProps) {
  const t = useT()
  const [copied, copy] = useCopy()
  const done = copied !== null && copied === text
  const word = done ? t('common.copied') : label
  const Icon = done ? Check : Copy
  return (
    <Button
      {...rest}
      disabled={disabled || !text}
      aria-label={bare ? word : undefined}
      icon={<Icon aria-hidden="true" size={rest.size === 'lg' ? 20 : 18} />}
      onClick={async () => {
        const isDone = await copy(text)
        onCopy?.(isDone)
      }}
    >
      {!bare && word}
    </Button>
  )
}
