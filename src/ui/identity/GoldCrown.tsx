import type { CSSProperties } from 'react'
import { useT } from '#/core/i18n/hooks'
import { cn } from '#/ui/kit/cn'
import { pictureName } from '#/ui/kit/pictures/pictureName'

interface GoldCrownProps {
  width: number
  className?: string
  style?: CSSProperties
}

/** Marks a Gold member. */
export function GoldCrown({ width, className, style }: GoldCrownProps) {
  const t = useT()
  return (
    // biome-ignore lint/a11y/noSvgWithoutTitle: `pictureName` names it
    <svg
      {...pictureName(t('gold.word'))}
      viewBox="0 0 24 16"
      width={width}
      height={Math.round((width * 16) / 24)}
      className={cn('overflow-visible drop-shadow-[0_1px_1px_rgb(0_0_0/0.35)]', className)}
      style={style}
    >
      <path
        d="M2.6 14 1.2 3.6 7.2 7.4 12 1.4 16.8 7.4 22.8 3.6 21.4 14Z"
        fill="var(--kv-gold-metal)"
        stroke="var(--kv-ground)"
        strokeLinejoin="round"
      />
    </svg>
  )
}
