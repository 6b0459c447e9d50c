/*
 * Draws a drop-shaped pin with a round photo in its head and, if wanted, a glowing dot at its tip.
 * The shape, the photo and the dot take their sizes from the width, so that they fit together at
 * any size.
 */
import type { ReactNode } from 'react'
import { cn } from '#/ui/kit/cn'
import { pinPhotoSize, pinRim } from './pinSize'
import './map.css'

interface MapPinProps {
  /** Width in px. The height is 1.22 times as much. */
  px: number
  /** The pin's colour. */
  ring?: string
  /** Marks the exact point below the tip. */
  ground?: boolean
  className?: string
  /** The photo. */
  children?: ReactNode
}

/**
 * The view box of 100 by 122 has the same ratio as the span, so the drop fills it exactly: 64 px
 * wide means 78.08 px high.
 */
export function MapPin({ px, ring = 'var(--kv-pin-ring)', ground = true, className, children }: MapPinProps) {
  const rim = pinRim(px)
  const photo = pinPhotoSize(px)
  return (
    <span className={cn('relative block', className)} style={{ width: px, height: px * 1.22 }}>
      {ground && <PinGround px={px} />}
      <svg aria-hidden="true" viewBox="0 0 100 122" className="absolute inset-0 size-full overflow-visible drop-shadow-lg">
        <path d="M50 122C40 96 0 82 0 50A50 50 0 0 1 100 50C100 82 60 96 50 122Z" fill={ring} />
      </svg>
      <span className="absolute grid overflow-hidden rounded-full" style={{ top: rim, left: rim, width: photo, height: photo }}>
        {children}
      </span>
    </span>
  )
}

/**
 * The dot lies around the tip: for a 44 px pin it is 11.44 px wide and starts 4.4 px below the
 * box, so its centre is 1.32 px above the lower edge.
 */
function PinGround({ px }: { px: number }) {
  const dot = px * 0.26
  return (
    <>
      <span
        className="absolute left-1/2 -translate-x-1/2 rounded-full bg-brand/22 blur-xs"
        style={{ width: px * 1.05, height: px * 0.34, bottom: -1 }}
      />
      <span
        className="absolute left-1/2 -translate-x-1/2 rounded-full bg-brand ring-3 ring-brand/22"
        style={{ width: dot, height: dot, bottom: -px * 0.1 }}
      />
    </>
  )
}
