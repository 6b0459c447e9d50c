/*
 * Shows a text within a line of other content and copies it at a click or when a context menu is
 * requested; both go through `copy`. While `copied` is set, the icon and the label for screen
 * readers confirm it.
 */
import { Check, Copy } from 'lucide-react'
import type { SyntheticEvent } from 'react'
import { useT } from '#/core/i18n/hooks'
import { foldDigits } from '#/core/text/foldDigits'
import { cn } from '../cn'
import { PlainButton } from './PlainButton'
import { useCopy } from './useCopy'

/** A code or phone number. A tap copies it. */
export function CopyChip({ text, chip = false }: { text: string; chip?: boolean }) {
  const t = useT()
  const [copied, copyText] = useCopy()

  function copy(event: SyntheticEvent): void {
    // Keeps the browser's context menu closed, as `copy` also handles that event.
    event.preventDefault()
    event.stopPropagation()
    // A code is copied unchanged, since its spaces and hyphens may belong to it. A number loses
    // them: `12-34 56` becomes `123456`.
    void copyText(chip ? text : foldDigits(text).replace(/[\s-]/g, ''))
  }

  const Icon = copied ? Check : Copy
  return (
    <PlainButton
      dir="ltr"
      data-claims="tap"
      aria-label={`${t(copied ? 'chat.act.copied' : 'chat.act.copy')} ${text}`}
      onClick={copy}
      onContextMenu={copy}
      className={cn(
        'inline-flex max-w-full items-center gap-1 align-baseline font-bold tabular-nums',
        chip && 'rounded-md bg-current/11 px-1.5 tracking-wide outline-1 outline-current/50 outline-dashed',
      )}
    >
      <span className={cn('min-w-0 break-all', !chip && 'underline underline-offset-2')}>{text}</span>
      <Icon aria-hidden size={12} className={cn('shrink-0 transition-opacity duration-150', copied ? 'opacity-100' : 'opacity-70')} />
    </PlainButton>
  )
}
