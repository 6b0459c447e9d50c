import { Pointer } from 'lucide-react'
import { type CSSProperties, type PointerEvent, useEffect, useEffectEvent, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { clamp } from '#/lib/clamp'
import { Coverage, type FoilColors, foilColors, type Point, paintFoil } from './foil'
import { foilFlakes } from './foilFlakes'
import './ScratchFoil.css'

type Engrave = (context: CanvasRenderingContext2D, width: number, height: number, colors: FoilColors, ratio: number) => void

interface ScratchFoilProps {
  width: number
  height: number
  radius: number
  /** Draws on the new foil. */
  engrave?: Engrave
  /** A new key creates a new foil. */
  engraveKey: string
  /** Opens the foil without scratching. */
  revealed?: boolean
  onReveal: () => void
  lite?: boolean
  label?: string
  /** The fraction that must be scratched off to open it. */
  doneAt?: number
  /** How far flakes may fly beyond the foil, in px: to each side, above and below. */
  spill?: { x: number; up: number; down: number }
  style?: CSSProperties
}

const SPILL = { x: 60, up: 20, down: 150 }
const HAPTIC_PX = 38
const getBrushSize = (width: number, height: number) => clamp(Math.round(0.22 * Math.min(width, height)), 46, 72)

/** Covers a prize until the user has scratched it off. */
export function ScratchFoil({
  width,
  height,
  radius,
  engrave,
  engraveKey,
  revealed = false,
  onReveal,
  lite = false,
  label,
  doneAt = 0.3,
  spill = SPILL,
  style,
}: ScratchFoilProps) {
  const foil = useRef<HTMLCanvasElement>(null)
  const air = useRef<HTMLCanvasElement>(null)
  const flakes = useRef<ReturnType<typeof foilFlakes>>(null)
  const scratch = useRef({ coverage: new Coverage(1, 1, 1), last: null as Point | null, far: 0, felt: 0 })
  const [opened, setOpened] = useState<string | null>(null)
  const [touched, setTouched] = useState<string | null>(null)
  const isOpen = opened === engraveKey
  const ratio = Math.min(2, devicePixelRatio || 1)
  const brush = getBrushSize(width, height)

  const paintCanvas = useEffectEvent(() => {
    const canvas = foil.current!
    canvas.width = width * ratio
    canvas.height = height * ratio
    const context = canvas.getContext('2d')!
    context.scale(ratio, ratio)
    const colors = foilColors()
    paintFoil(context, width, height, colors)
    engrave?.(context, width, height, colors, ratio)
    scratch.current = { coverage: new Coverage(width, height, brush), last: null, far: 0, felt: 0 }
    if (lite) return
    flakes.current?.stop()
    flakes.current = foilFlakes(air.current!, colors)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of these needs a new foil
  useEffect(() => {
    setOpened(revealed ? engraveKey : null)
    paintCanvas()
    return () => flakes.current?.stop()
  }, [engraveKey, width, height, ratio])

  // The sheet below has native touch listeners, which run before React's. Without this, scratching would drag the sheet.
  useEffect(() => {
    const { current: canvas } = foil
    const stopPropagation = (event: Event) => event.stopPropagation()
    const controller = new AbortController()
    for (const type of ['touchstart', 'touchmove', 'touchend', 'touchcancel'])
      canvas?.addEventListener(type, stopPropagation, { passive: true, signal: controller.signal })
    // The phone may have taken the foil away in the background, and the prize would be visible.
    canvas?.addEventListener('contextrestored', () => paintCanvas(), { signal: controller.signal })
    return () => controller.abort()
  }, [])

  function openFoil(): void {
    if (isOpen) return
    setOpened(engraveKey)
    // Ends the stroke. The finger may lift before this renders again.
    scratch.current.last = null
    const { random } = Math
    for (let k = 0; k < 8; k++) flakes.current?.spawn({ x: spill.x + random() * width, y: spill.up + random() * height }, 3, true)
    onReveal()
  }
  const openByProp = useEffectEvent(openFoil)
  /** The prize couldn't be given, so the user can scratch again. */
  const coverAgain = useEffectEvent(() => {
    if (!isOpen) return
    setOpened(null)
    paintCanvas()
  })
  useEffect(() => {
    if (revealed) openByProp()
    else coverAgain()
  }, [revealed])

  function scratchLine(points: Point[]): void {
    const { current: now } = scratch
    const context = foil.current!.getContext('2d')!
    context.globalCompositeOperation = 'destination-out'
    Object.assign(context, { lineWidth: brush, lineCap: 'round', lineJoin: 'round' })
    let from = now.last ?? points[0]!
    let length = 0
    context.beginPath()
    context.moveTo(from.x, from.y)
    for (const to of points) {
      context.lineTo(to.x, to.y)
      now.coverage.mark(from, to)
      length += Math.hypot(to.x - from.x, to.y - from.y)
      from = to
    }
    context.stroke()
    now.last = from
    now.far += length
    now.felt += length
    flakes.current?.spawn({ x: from.x + spill.x, y: from.y + spill.up }, Math.min(3, 1 + Math.floor(length / 14)))
    if (now.felt <= HAPTIC_PX) return
    now.felt = 0
    haptic('light')
  }

  /** The foil may be scaled on the screen. */
  function getFoilPoint({ clientX, clientY }: { clientX: number; clientY: number }): Point {
    const box = foil.current!.getBoundingClientRect()
    return { x: ((clientX - box.left) / box.width) * width, y: ((clientY - box.top) / box.height) * height }
  }
  const openIfScratched = () => {
    const { coverage, far } = scratch.current
    if (coverage.share >= doneAt || far >= 2.2 * width) openFoil()
  }

  function startScratching(event: PointerEvent<HTMLCanvasElement>): void {
    if (isOpen) return
    setTouched(engraveKey)
    event.currentTarget.setPointerCapture(event.pointerId)
    const at = getFoilPoint(event)
    scratch.current.last = null
    scratchLine([at, { x: at.x + 0.1, y: at.y }])
  }
  function keepScratching({ nativeEvent }: PointerEvent<HTMLCanvasElement>): void {
    if (!scratch.current.last) return
    const events = nativeEvent.getCoalescedEvents?.() ?? []
    scratchLine((events.length ? events : [nativeEvent]).map(getFoilPoint))
    openIfScratched()
  }
  function endScratching(): void {
    if (!scratch.current.last) return
    scratch.current.last = null
    scratch.current.felt = 0
    openIfScratched()
  }

  return (
    // `contain: layout` keeps the extra space for the flakes from making the page or sheet scroll.
    <div className="contain-layout absolute" style={{ ...style, width, height }}>
      <canvas
        ref={foil}
        data-foil
        role="img"
        aria-label={label}
        aria-hidden={isOpen}
        className="absolute inset-0 size-full touch-none"
        style={{
          borderRadius: radius,
          opacity: isOpen ? 0 : 1,
          pointerEvents: isOpen ? 'none' : undefined,
          transition: lite ? undefined : 'opacity 180ms',
        }}
        onPointerDown={startScratching}
        onPointerMove={keepScratching}
        onPointerUp={endScratching}
        onPointerCancel={() => {
          scratch.current.last = null
        }}
      />
      {touched !== engraveKey && !isOpen && <Hint still={lite} />}
      {!lite && (
        <canvas
          ref={air}
          width={width + 2 * spill.x}
          height={height + spill.up + spill.down}
          className="pointer-events-none absolute max-w-none"
          style={{ left: -spill.x, top: -spill.up }}
        />
      )}
    </div>
  )
}

function Hint({ still }: { still: boolean }) {
  const t = useT()
  return (
    <span className="foil-hint" data-still={still || undefined}>
      <Pointer size={38} aria-label={t('gift.new.hint')} />
    </span>
  )
}
