import type { Rive as Animation, Event as RiveEvent } from '@rive-app/canvas'
import { type CSSProperties, useEffect, useEffectEvent, useRef } from 'react'
import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { useLoad } from '#/core/net/reading/useLoad'
import { cn } from '#/ui/kit/cn'
import { pictureName } from '#/ui/kit/pictures/pictureName'
import { loadRive, riveFile } from './riveRuntime'

interface RiveProps {
  src: string
  artboard?: string
  autoplay?: boolean
  /** The animation freezes after this time in ms, and `onSettled` is called. */
  freezeAfter?: number
  /** With `freezeAfter`, each new value plays the animation again. */
  playKey?: unknown
  onSettled?: () => void
  stateMachine?: string
  /** Values for the inputs of the state machine, by name. */
  inputs?: Readonly<Record<string, number | boolean | undefined>>
  onEvent?: (name: string) => void
  className?: string
  style?: CSSProperties
  /** The name for screen readers. Without it, the animation is hidden from them. */
  label?: string
}

/** Plays a Rive file on a canvas. */
export function Rive({
  src,
  artboard,
  autoplay = true,
  freezeAfter,
  playKey,
  onSettled,
  stateMachine,
  inputs,
  onEvent,
  className,
  style,
  label,
}: RiveProps) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const animation = useRef<Animation | null>(null)
  const freezing = useRef<ReturnType<typeof setTimeout>>(undefined)
  const playedKey = useRef(playKey)
  const still = usePrefersReducedMotion()

  const settled = useEffectEvent(() => onSettled?.())
  const handleEvent = useEffectEvent((event: RiveEvent) => {
    const name = event.data && typeof event.data === 'object' && 'name' in event.data && event.data.name
    if (name) onEvent?.(String(name))
  })
  const freezeLater = useEffectEvent((playing: Animation) => {
    clearTimeout(freezing.current)
    freezing.current = setTimeout(() => {
      playing.pause()
      requestAnimationFrame(() => animation.current === playing && settled())
    }, freezeAfter)
  })
  const setInputs = useEffectEvent(() => {
    if (!inputs || !stateMachine) return
    for (const input of animation.current?.stateMachineInputs(stateMachine) ?? []) {
      const value = inputs[input.name]
      if (value !== undefined) input.value = value
    }
  })

  const create = useEffectEvent((rive: Awaited<ReturnType<typeof loadRive>>, buffer: ArrayBuffer) => {
    const made = new rive.Rive({
      canvas: canvas.current!,
      buffer,
      artboard,
      stateMachine,
      autoplay: autoplay && !still,
      shouldDisableRiveListeners: true,
      onLoad: () => {
        if (animation.current !== made) return
        made.resizeDrawingSurfaceToCanvas()
        setInputs()
        if (freezeAfter !== undefined && autoplay) freezeLater(made)
      },
    })
    if (onEvent) made.on(rive.EventType.RiveEvent, (event) => handleEvent(event))
    return made
  })

  // Until player and file have loaded, the canvas is empty. Each is the same object when it is loaded again, so the animation continues.
  const { data: rive } = useLoad(loadRive, [])
  const { data: file } = useLoad(() => riveFile(src).catch(() => riveFile(src)), [src])
  // biome-ignore lint/correctness/useExhaustiveDependencies: `create` reads these, and each of them needs a new animation
  useEffect(() => {
    if (!rive || !file) return
    const resized = new ResizeObserver(([entry]) => {
      if (entry!.contentRect.width && entry!.contentRect.height) animation.current?.resizeDrawingSurfaceToCanvas()
    })
    animation.current = create(rive, file)
    resized.observe(canvas.current!)
    return () => {
      clearTimeout(freezing.current)
      resized.disconnect()
      animation.current?.cleanup()
      animation.current = null
    }
  }, [rive, file, artboard, autoplay, freezeAfter, stateMachine, still])

  // biome-ignore lint/correctness/useExhaustiveDependencies: only new values are passed to the animation
  useEffect(() => setInputs(), [inputs])

  const replay = useEffectEvent(() => {
    if (!animation.current || freezeAfter === undefined) return
    animation.current.play()
    freezeLater(animation.current)
  })
  useEffect(() => {
    if (playKey !== playedKey.current) replay()
    playedKey.current = playKey
  }, [playKey])

  return <canvas ref={canvas} {...pictureName(label)} className={cn('pointer-events-none', className)} style={style} />
}
