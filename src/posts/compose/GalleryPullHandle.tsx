/*
 * A button that follows an upward pull by one finger and opens the gallery if the pull was long or
 * quick enough. Touch events move the handle and decide the outcome, while pointer events supply
 * the speed. `startPull`, `continuePull` and `endPull` share `finger`, which is null when the
 * touch can't become a pull. A plain tap arrives as an ordinary click.
 */
import { ChevronUp } from 'lucide-react'
import { useEffect, useEffectEvent, useRef } from 'react'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { clamp } from '#/lib/clamp'
import { type PointerSample, speedFrom } from '#/lib/speedFrom'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'

/**
 * The handle rises no further than this, however far the finger goes.
 */
const ZONE_PX = 72
/**
 * A pull at least this long opens the gallery at any speed.
 */
const OPEN_PX = 52
/** In px per ms. */
const FLICK = 0.45
/**
 * Below this distance the touch is undecided and may still be a tap.
 */
const TAKEN_FROM_PX = 6
const EASE = '180ms cubic-bezier(0.22, 1, 0.36, 1)'

interface GalleryPullHandleProps {
  onOpen: () => void
  /** Thumbnails of the latest pictures, if they are known. */
  covers: readonly string[]
}

/** The upper edge of the gallery, shown over the camera. A tap or an upward pull opens the gallery. */
export function GalleryPullHandle({ onOpen, covers }: GalleryPullHandleProps) {
  const t = useT()
  const handle = useRef<HTMLButtonElement>(null)
  // The listeners are added once, on mount. As an effect event, this still calls the current
  // `onOpen`.
  const openGallery = useEffectEvent(() => {
    haptic('select')
    onOpen()
  })

  useEffect(() => {
    const element = handle.current!
    let finger: { y: number; taken: boolean; last: Touch } | null = null
    let previous: PointerSample = { clientX: 0, clientY: 0, timeStamp: 0 }
    let speed = 0
    const liftHandle = (px: number, transition = 'none') => {
      element.style.transition = transition
      element.style.transform = px ? `translateY(${-px}px)` : ''
    }
    // Touch events lack the positions in between. The pointer event that comes just before has them.
    const measureSpeed = (event: PointerEvent) => {
      const from = speedFrom(event, previous)
      // Positive means upwards. Two events with the same time count as 1 ms apart, which avoids
      // dividing by zero. Moving 9 px up in 15 ms gives 0.6, enough for a flick.
      speed = (from.clientY - event.clientY) / Math.max(1, event.timeStamp - from.timeStamp)
      previous = event
    }
    const startPull = ({ touches }: TouchEvent) => {
      const [touch] = touches
      finger = touches.length === 1 && touch ? { y: touch.clientY, taken: false, last: touch } : null
    }
    const continuePull = (event: TouchEvent) => {
      const [touch] = event.touches
      if (!finger || !touch) return
      const up = finger.y - touch.clientY
      if (!finger.taken) {
        if (Math.abs(up) < TAKEN_FROM_PX) return
        // A touch that first goes down is given up for good, even if it turns upwards later.
        if (up <= 0) {
          finger = null
          return
        }
        finger.taken = true
        haptic('light')
      }
      event.preventDefault()
      // When the finger lifts, `touchend` no longer has it in `touches`, so its last position is
      // kept here.
      finger.last = touch
      // Pulling back below the starting point leaves the handle at rest instead of pushing it
      // down.
      liftHandle(clamp(up, 0, ZONE_PX))
    }
    const endPull = () => {
      // An undecided touch ends here without effect, and its click opens the gallery.
      if (!finger?.taken) return
      const { y, last } = finger
      finger = null
      liftHandle(0, `transform ${EASE}`)
      // Uses the real way of the finger and not the limited lift. A slow pull of 60 px opens the
      // gallery, and so does one of 20 px that ends at 0.5 px per ms. A slow one of 20 px only
      // slides back.
      if (y - last.clientY >= OPEN_PX || speed >= FLICK) openGallery()
    }
    element.addEventListener('pointerdown', measureSpeed)
    element.addEventListener('pointermove', measureSpeed)
    element.addEventListener('touchstart', startPull, { passive: true })
    element.addEventListener('touchmove', continuePull, { passive: false })
    element.addEventListener('touchend', endPull)
    element.addEventListener('touchcancel', endPull)
    return () => {
      element.removeEventListener('pointerdown', measureSpeed)
      element.removeEventListener('pointermove', measureSpeed)
      element.removeEventListener('touchstart', startPull)
      element.removeEventListener('touchmove', continuePull)
      element.removeEventListener('touchend', endPull)
      element.removeEventListener('touchcancel', endPull)
    }
  }, [])

  return (
    <PlainButton
      ref={handle}
      className="glass absolute inset-x-0 -bottom-18 flex touch-none flex-col rounded-t-card px-5 pt-2.5 pb-[calc(88px+var(--kv-safe-bottom))]"
      onClick={() => openGallery()}
    >
      <span className="mx-auto mb-3 h-1 w-9 rounded-full bg-line-strong" />
      <span className="flex w-full items-center gap-3">
        {covers.length > 0 && (
          <span className="flex">
            {covers.slice(0, 3).map((cover, k) => (
              <img key={cover} src={cover} alt="" className={`size-9 rounded-xl object-cover ring-2 ring-surface ${k ? '-ms-4' : ''}`} />
            ))}
          </span>
        )}
        <span className="h3 flex-1 text-start">{t('compose.cam.gallery')}</span>
        <ChevronUp aria-hidden="true" size={20} />
      </span>
    </PlainButton>
  )
}
