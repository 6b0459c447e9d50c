import { X } from 'lucide-react'
import { useEffectEvent, useLayoutEffect, useRef } from 'react'
import { haptic } from '#/core/device/haptics'
import { prefersReducedMotion } from '#/core/device/mediaQueries'
import { useT } from '#/core/i18n/hooks'
import { useBackClose } from '#/ui/navigation/backStack'
import { PlainButton } from '../buttons/PlainButton'
import { PageLayer } from '../sheets/PageLayer'
import { useFocusTrap } from '../sheets/trapFocus'
import { AT_REST, clampWithin, dragView, isDismissed, isZoomed, overThumbnail, pinchView, type View } from './photoZoom'

const DOUBLE_TAP_MS = 300
const DOUBLE_TAP_ZOOM = 2.4
const OPEN_MS = 260
const SETTLE_MS = 220
const EASE = 'cubic-bezier(0.22, 1, 0.36, 1)'

/** A picture that is shown large, and where its thumbnail was on the screen. */
export interface ShownPhoto {
  src: string
  w: number
  h: number
  from: DOMRect
  alt?: string
}

interface PhotoViewerProps {
  photo: ShownPhoto | null
  onClose: () => void
}

/** Shows a picture on the whole page. It grows out of the thumbnail that was tapped, or fades in with reduced motion. */
export const PhotoViewer = ({ photo, onClose }: PhotoViewerProps) =>
  photo?.src ? (
    <PageLayer key={photo.src}>
      <OpenPhoto photo={photo} onClose={onClose} />
    </PageLayer>
  ) : null

interface Point {
  x: number
  y: number
}

function OpenPhoto({ photo, onClose }: { photo: ShownPhoto; onClose: () => void }) {
  const t = useT()
  const layer = useRef<HTMLDivElement>(null)
  const shade = useRef<HTMLDivElement>(null)
  const picture = useRef<HTMLImageElement>(null)
  const closing = useRef(false)
  useBackClose(true, onClose)

  /** Places the picture over its thumbnail. */
  const thumbnailTransform = ({ offsetWidth: width, offsetHeight: height }: HTMLElement) =>
    overThumbnail(photo.from, { width, height }, innerWidth, innerHeight)
  const closeViewer = useEffectEvent(() => {
    const image = picture.current
    if (closing.current || !image) return
    closing.current = true
    layer.current!.inert = true
    const fades = { duration: 200, fill: 'forwards' } as const
    shade.current!.animate({ opacity: 0 }, fades)
    if (prefersReducedMotion()) image.animate({ opacity: 0 }, fades)
    else {
      image.style.transition = `transform ${SETTLE_MS}ms ${EASE}`
      image.style.transform = thumbnailTransform(image)
    }
    setTimeout(onClose, 200)
  })

  useFocusTrap(layer, { onEscape: () => closeViewer() })
  const animateOpening = useEffectEvent((image: HTMLImageElement) => {
    const before = prefersReducedMotion() ? { opacity: 0 } : { transform: thumbnailTransform(image) }
    image.animate([before, {}], { duration: OPEN_MS, easing: EASE })
    shade.current!.animate([{ opacity: 0 }, {}], { duration: SETTLE_MS })
  })

  useLayoutEffect(() => {
    const image = picture.current!
    animateOpening(image)
    const fingers = new Map<number, Point>()
    let view: View = AT_REST
    let start: { view: View; fingers: Point[] } = { view, fingers: [] }
    let [frame, tappedAt, wandered] = [0, 0, false]

    const applyTransform = () => {
      frame = 0
      image.style.transform = `translate(${view.x}px, ${view.y}px) scale(${view.scale})`
    }
    const animateTo = (to: View, duration = SETTLE_MS) => {
      view = to
      image.style.transition = `transform ${duration}ms ${EASE}`
      applyTransform()
    }
    const restartGesture = () => {
      start = { view, fingers: [...fingers.values()] }
    }
    const handlePointerDown = (event: PointerEvent) => {
      image.setPointerCapture(event.pointerId)
      image.style.transition = ''
      fingers.set(event.pointerId, { x: event.clientX, y: event.clientY })
      if (fingers.size === 1) wandered = false
      restartGesture()
    }
    const handlePointerMove = (event: PointerEvent) => {
      if (!fingers.has(event.pointerId)) return
      fingers.set(event.pointerId, { x: event.clientX, y: event.clientY })
      const [one, two] = fingers.values()
      const [from, other] = start.fingers
      if (!one || !from) return
      if (two && other) view = pinchView(start.view, [from, other], [one, two], { x: innerWidth / 2, y: innerHeight / 2 })
      else {
        view = dragView(start.view, from, one)
        if (!isZoomed(view)) shade.current!.style.opacity = String(Math.max(0.25, 1 - Math.abs(one.y - from.y) / 340))
      }
      if (Math.hypot(one.x - from.x, one.y - from.y) > 8 || fingers.size > 1) wandered = true
      if (!frame) frame = requestAnimationFrame(applyTransform)
    }
    const handlePointerUp = (event: PointerEvent) => {
      if (!fingers.delete(event.pointerId)) return
      if (fingers.size) return restartGesture()
      if (!isZoomed(view)) {
        if (isDismissed(view)) {
          haptic('select')
          return closeViewer()
        }
        shade.current!.style.opacity = ''
        return animateTo(AT_REST)
      }
      const size = { width: image.offsetWidth, height: image.offsetHeight }
      const clamped = clampWithin(view, size, innerWidth, innerHeight)
      if (clamped.x !== view.x || clamped.y !== view.y) animateTo(clamped)
    }
    const handleTap = () => {
      const now = performance.now()
      if (wandered || now - tappedAt > DOUBLE_TAP_MS) {
        tappedAt = wandered ? 0 : now
        return
      }
      tappedAt = 0
      haptic('select')
      animateTo(isZoomed(view) ? AT_REST : { scale: DOUBLE_TAP_ZOOM, x: 0, y: 0 }, OPEN_MS)
    }
    image.addEventListener('pointerdown', handlePointerDown)
    image.addEventListener('pointermove', handlePointerMove)
    image.addEventListener('pointerup', handlePointerUp)
    image.addEventListener('pointercancel', handlePointerUp)
    image.addEventListener('click', handleTap)
    return () => cancelAnimationFrame(frame)
  }, [])

  return (
    <div
      ref={layer}
      data-layer
      role="dialog"
      aria-modal="true"
      tabIndex={-1}
      aria-label={photo.alt || t('chat.photo.label')}
      className="fixed inset-0 z-50 grid place-items-center outline-none"
    >
      <div ref={shade} className="absolute inset-0 bg-black" onPointerDown={() => closeViewer()} />
      <img
        ref={picture}
        src={photo.src}
        alt={photo.alt || t('chat.photo.label')}
        draggable={false}
        className="relative max-h-[92vh] w-full max-w-full touch-none select-none object-contain will-change-transform"
        style={{ aspectRatio: `${photo.w || 1} / ${photo.h || 1}`, width: `min(100vw, ${(92 * (photo.w || 1)) / (photo.h || 1)}vh)` }}
      />
      <PlainButton
        aria-label={t('common.close')}
        className="over-photo hit absolute end-3 top-[calc(var(--kv-safe-top)+10px)] grid size-10 place-items-center rounded-full"
        onClick={() => closeViewer()}
      >
        <X size={22} />
      </PlainButton>
    </div>
  )
}
