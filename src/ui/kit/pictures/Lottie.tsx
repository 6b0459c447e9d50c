import type { AnimationItem, LottiePlayer } from 'lottie-web'
import { type CSSProperties, useEffect, useEffectEvent, useRef, useState } from 'react'
import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { useLoad } from '#/core/net/reading/useLoad'
import { cn } from '../cn'
import { useRootTheme } from '../rootTheme'
import { loadPlayer } from './lottieFiles'
import { pictureName } from './pictureName'
import { inThemeColors, type LottieColors } from './recolor'

export type LottieAnimation = AnimationItem

interface LottieProps {
  /** The parsed animation file. */
  data: object
  loop?: boolean
  autoplay?: boolean
  speed?: number
  /** Colours for more paint names, or other colours for the default ones. */
  colors?: LottieColors
  onComplete?: () => void
  onReady?: (animation: LottieAnimation) => void
  /** With reduced motion, the animation stops at this position, from 0 to 1. */
  stillAt?: number
  /** Fills the box and crops the animation, instead of fitting it in. */
  cover?: boolean
  /** For `svg`: the visible part of the drawing. */
  viewBox?: string
  renderer?: 'svg' | 'canvas'
  /** For `canvas`: device pixels per CSS pixel. */
  dpr?: number
  /** If set, overrides `autoplay`. */
  playing?: boolean
  /** Each new value restarts the animation. */
  beat?: unknown
  /** A lower frame rate, for decorations on slow devices. */
  fps?: number
  /** The name for screen readers. Without it, the animation is hidden from them. */
  label?: string
  className?: string
  style?: CSSProperties
}

const PLAYERS = {
  svg: loadPlayer,
  canvas: () => import('lottie-web/build/player/lottie_light_canvas'),
} satisfies Record<string, () => Promise<{ default: LottiePlayer }>>

/** Resizing resets the canvas's paints, but the player assumes that they are still set and would continue in black. */
function resizeCanvas(animation: AnimationItem): void {
  // It was destroyed a moment ago, and the next one comes with the next render.
  if (!animation.renderer) return
  const paints = animation.renderer.contextData
  if (paints)
    for (const name of ['FillStyle', 'StrokeStyle', 'LineWidth', 'LineCap', 'LineJoin', 'MiterLimit']) paints[`applied${name}`] = ''
  animation.resize()
}

/** Advances the animation manually at a lower frame rate. Returns a function that stops this. */
function playAtFps(animation: AnimationItem, fps: number, speed: number, loop: boolean): () => void {
  let timer: ReturnType<typeof setTimeout>
  let request = 0
  const advanceFrame = () => {
    // The file is still loading.
    if (!animation.totalFrames) return scheduleFrame()
    const last = animation.totalFrames - 1
    const next = animation.currentFrame + ((animation.frameRate || 60) * speed) / fps
    const over = next >= animation.totalFrames
    animation.goToAndStop(over ? (loop ? next % animation.totalFrames : last) : next, true)
    if (loop || !over) scheduleFrame()
  }
  const scheduleFrame = () => {
    timer = setTimeout(() => {
      request = requestAnimationFrame(advanceFrame)
    }, 1000 / fps)
  }
  scheduleFrame()
  return () => {
    clearTimeout(timer)
    cancelAnimationFrame(request)
  }
}

/** Plays a Lottie animation in the colours of the theme. */
export function Lottie({
  data,
  loop = true,
  autoplay = true,
  speed = 1,
  colors,
  onComplete,
  onReady,
  stillAt = 0.5,
  cover = false,
  viewBox,
  renderer = 'svg',
  dpr,
  playing = autoplay,
  beat,
  fps,
  label,
  className,
  style,
}: LottieProps) {
  const box = useRef<HTMLDivElement>(null)
  const [animation, setAnimation] = useState<AnimationItem | null>(null)
  const halt = useRef(() => {})
  const heardBeat = useRef(beat)
  const theme = useRootTheme()
  const still = usePrefersReducedMotion()

  const reportComplete = useEffectEvent(() => onComplete?.())
  const load = useEffectEvent((player: LottiePlayer): AnimationItem => {
    const preserveAspectRatio = `xMidYMid ${cover ? 'slice' : 'meet'}`
    const common = { container: box.current!, loop, autoplay: false, animationData: inThemeColors(data, colors) }
    const item =
      renderer === 'svg'
        ? player.loadAnimation<'svg'>({
            ...common,
            renderer,
            rendererSettings: { preserveAspectRatio, hideOnTransparent: true, viewBoxSize: viewBox },
          })
        : player.loadAnimation<'canvas'>({
            ...common,
            renderer,
            rendererSettings: { preserveAspectRatio, clearCanvas: true, dpr: dpr ?? Math.min(devicePixelRatio, 2) },
          })
    item.setSpeed(speed)
    item.addEventListener('complete', () => reportComplete())
    // Slightly before the end, because the very last frame has no layers.
    if (still) item.goToAndStop(Math.min(Math.round(item.totalFrames * stillAt), item.totalFrames - 0.001), true)
    onReady?.(item)
    return item
  })

  // Until the player has loaded, the box is empty.
  const { data: player } = useLoad(PLAYERS[renderer], [renderer])
  // biome-ignore lint/correctness/useExhaustiveDependencies: `load` reads these, and each of them needs a new animation
  useEffect(() => {
    if (!player) return
    const item = load(player.default)
    setAnimation(item)
    return () => {
      item.destroy()
      setAnimation(null)
    }
  }, [player, data, loop, autoplay, speed, stillAt, cover, viewBox, renderer, dpr, fps, still, theme])

  useEffect(() => {
    if (!animation) return
    const observer = new ResizeObserver(([entry]) => {
      if (entry!.contentRect.width && entry!.contentRect.height) resizeCanvas(animation)
    })
    observer.observe(box.current!)
    return () => observer.disconnect()
  }, [animation])

  const playAnimation = useEffectEvent((item: AnimationItem) => {
    halt.current()
    if (fps) halt.current = playAtFps(item, fps, speed, loop)
    else {
      item.play()
      halt.current = () => item.pause()
    }
  })
  useEffect(() => {
    if (!animation || still) return
    if (playing) playAnimation(animation)
    return () => halt.current()
  }, [animation, still, playing])

  const restartAnimation = useEffectEvent(() => {
    if (!animation || still) return
    animation.goToAndStop(0, true)
    playAnimation(animation)
  })
  useEffect(() => {
    if (beat !== undefined && beat !== heardBeat.current) restartAnimation()
    heardBeat.current = beat
  }, [beat])

  return <div ref={box} {...pictureName(label)} className={cn('pointer-events-none', className)} style={style} />
}
