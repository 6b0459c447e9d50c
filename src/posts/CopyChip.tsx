import { Check, Copy } from 'lucide-react'
import { type SyntheticEvent, useEffect, useState } from 'react'
import { copyText } from '#/core/device/clipboard'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/ui/i18n/hooks'
import { cn } from '#/ui/kit/cn'
import { foldDigits } from '#/ui/text/foldDigits'

const COPIED_MS = 1600

/** A code, or a phone number, that is copied by a tap. */
export function CopyChip({ text, chip = false }: { text: string; chip?: boolean }) {
  const t = useT()
  const [copies, setCopies] = useState(0)
  const [copied, setCopied] = useState(false)

  useEffect(() => {
    if (!copies) return
    setCopied(true)
    const timer = setTimeout(() => setCopied(false), COPIED_MS)
    return () => clearTimeout(timer)
  }, [copies])

  async function copy(event: SyntheticEvent) {
    event.preventDefault()
    event.stopPropagation()
    const done = await copyText(chip ? text : foldDigits(text).replace(/[\s-]/g, ''))
    haptic(done ? 'success' : 'error')
    if (done) setCopies((times) => times + 1)
  }

  const Icon = copied ? Check : Copy
  return (
    <button
      type="button"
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
    </button>
  )
}
