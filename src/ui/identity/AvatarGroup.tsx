import type { CSSProperties } from 'react'
import { formatNum } from '#/core/i18n/format'
import { useLocale, useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { Photo } from './Photo'

interface AvatarGroupProps {
  items: readonly { src?: string | null; fallback?: string | null }[]
  max?: number
  /** The total number of people, if `items` contains only some of them. */
  total?: number
  size?: number
  borderWidth?: number
  counterStyle?: CSSProperties['borderStyle']
  onClick?: () => void
  className?: string
}

/** Overlapping avatars, and the number of the others. */
export function AvatarGroup({
  items,
  max = 3,
  total: all,
  size = 32,
  borderWidth = 2,
  counterStyle = 'dashed',
  onClick,
  className,
}: AvatarGroupProps) {
  const t = useT()
  const locale = useLocale()
  const shown = items.slice(0, max)
  const total = all ?? items.length
  const rest = total - shown.length
  const overlap = Math.round(size * 0.33)
  const circleStyle = (place: number): CSSProperties => ({
    width: size,
    height: size,
    borderWidth,
    marginInlineStart: place && -overlap,
    zIndex: shown.length - place,
  })
  const faces = (
    <>
      {shown.map(({ src, fallback }, k) => (
        <span
          // biome-ignore lint/suspicious/noArrayIndexKey: faces have no ids
          key={k}
          className="relative shrink-0 overflow-hidden rounded-full border-ground border-solid bg-surface-2"
          style={circleStyle(k)}
        >
          <Photo src={src} fallback={fallback} tiny />
        </span>
      ))}
      {rest > 0 && (
        <span
          className="relative grid shrink-0 place-items-center rounded-full border-line-strong bg-surface-3 font-bold text-ink-muted leading-none tabular-nums"
          style={{
            ...circleStyle(shown.length),
            // Large text needs more width.
            width: 'auto',
            minWidth: size,
            borderStyle: counterStyle,
            fontSize: Math.max(10, size * 0.32),
            // Centred in the part that the last avatar doesn't cover.
            paddingInlineStart: shown.length && overlap - borderWidth,
          }}
        >
          <span dir="ltr">+{formatNum(Math.min(99, rest), locale)}</span>
        </span>
      )}
    </>
  )
  if (!onClick) return <span className={cn('isolate inline-flex', className)}>{faces}</span>
  return (
    <PlainButton
      aria-label={t('common.people', { n: formatNum(total, locale) })}
      className={cn('hit isolate inline-flex rounded-full transition-transform active:scale-95', className)}
      feel="select"
      onClick={() => onClick()}
    >
      {faces}
    </PlainButton>
  )
}
