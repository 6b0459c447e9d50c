/*
 * Offers a small juggling game and, once accepted, runs it on a canvas. Ball, width, pending frame
 * and last time live in a ref, and React state holds just the streak that is shown. A tap kicks
 * the ball and asks for a frame, and each frame moves the ball, draws it and asks for the next one
 * while it is up. When it comes down, the loop stops and the best streak is saved. Folding the
 * sheet pauses the loop.
 */
import { type PointerEvent, useEffect, useEffectEvent, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { usePerfMode } from '#/core/device/perfMode'
import { useNum, useT } from '#/core/i18n/hooks'
import { playSfx } from '#/core/sound/sfx'
import { Button } from '#/ui/kit/buttons/Button'
import { cn } from '#/ui/kit/cn'
import { useFootballStore } from '../footballStore'
import { drawBall } from '../stage/drawDisc'
import { onFootballImage } from '../stage/footballImages'
import { type FootballPalette, footballPalette } from '../stage/palette'
import { ballRadius, type JuggledBall, kickBall, moveBall, restingBall } from './juggle'

/**
 * Height in CSS pixels, used for the canvas style, the drawing and the ball's movement alike. They
 * have to agree, or taps would miss the ball.
 */
const HEIGHT = 220

interface KeepyUppyProps {
  /** False while the surrounding sheet is folded. */
  active: boolean
  ball: string
}

/** A small game for the time of the opponent search: keep a ball in the air. */
export function KeepyUppy({ active, ball }: KeepyUppyProps) {
  const t = useT()
  const num = useNum()
  const best = useFootballStore(({ juggleBest }) => juggleBest)
  // Stays true until the component is unmounted, so folding the sheet doesn't bring the invitation
  // back.
  const [plays, setPlays] = useState(false)
  if (plays) return <Pitch active={active} ball={ball} />
  return (
    <div className="grid justify-items-center gap-2">
      <Button
        variant="tonal"
        size="lg"
        block
        icon={<img src="/gifts/football.webp" alt="" width={28} height={28} draggable={false} />}
        onClick={() => setPlays(true)}
      >
        {t('football.juggle.invite')}
      </Button>
      {best > 0 && <p className="small text-ink-muted">{t('football.juggle.best', { n: num(best) })}</p>}
    </div>
  )
}

/**
 * Reads the store at the time of the call, so it compares with the latest record. An equal or
 * lower streak, such as 0, changes nothing.
 */
function saveBest(streak: number): void {
  const { juggleBest, setJuggleBest } = useFootballStore.getState()
  if (streak > juggleBest) setJuggleBest(streak)
}

function Pitch({ active, ball: skin }: KeepyUppyProps) {
  'use no memo' // `advanceBall` and `requestFrame` call each other, which the compiler reports as a use before the declaration.
  const t = useT()
  const num = useNum()
  const lite = usePerfMode() === 'lite'
  const stored = useFootballStore(({ juggleBest }) => juggleBest)
  const canvas = useRef<HTMLCanvasElement>(null)
  const [streak, setStreak] = useState(0)
  // Changes in every frame, so it isn't React state.
  const scene = useRef<{ ball: JuggledBall; width: number; frame: number; at: number; palette: FootballPalette } | null>(null)

  // Draws the current scene from scratch. It is called from several places, some of them before
  // the first measurement, so it returns quietly when there is no scene yet.
  const drawScene = useEffectEvent(() => {
    const now = scene.current
    const ctx = canvas.current?.getContext('2d')
    if (!now || !ctx) return
    const { ball, width, palette } = now
    // Lets the rest of the drawing use CSS pixels. A canvas 360 wide on a screen with ratio 3 has
    // 720 real pixels, because the ratio is capped at 2, and so the scale is 2.
    const scale = ctx.canvas.width / width
    ctx.setTransform(scale, 0, 0, scale, 0, 0)
    ctx.clearRect(0, 0, width, HEIGHT)
    ctx.globalAlpha = 0.18
    ctx.strokeStyle = palette.ink
    ctx.lineWidth = 2
    ctx.beginPath()
    ctx.moveTo(0.12 * width, HEIGHT - 6)
    ctx.lineTo(0.88 * width, HEIGHT - 6)
    ctx.stroke()
    // Set back to full strength, or the ball would be as faint as the ground line.
    ctx.globalAlpha = 1
    drawBall(ctx, ball.x, ball.y, ballRadius({ width, height: HEIGHT }), skin, ball.roll, palette, lite)
  })

  const advanceBall = useEffectEvent((at: number) => {
    const now = scene.current
    if (!now) return
    // Kept because the streak to save is that of the ball before this step.
    const before = now.ball
    // Frame times are in ms and the division turns the step into seconds: from 1000 to 1016 it is
    // 0.016.
    now.ball = moveBall(before, { width: now.width, height: HEIGHT }, (at - now.at) / 1000)
    now.at = at
    // This frame has run. Without the reset, requestFrame would take it for one still pending and
    // the ball would stop.
    now.frame = 0
    drawScene()
    if (now.ball.isUp) return requestFrame()
    haptic('warning')
    // Saved before the shown streak goes back to 0, so the best value below the field doesn't
    // drop.
    saveBest(before.streak)
    setStreak(0)
  })
  function requestFrame(): void {
    const now = scene.current
    // At most one frame is pending at a time. A kick in flight therefore doesn't start a second
    // loop.
    if (now && !now.frame) now.frame = requestAnimationFrame((at) => advanceBall(at))
  }
  const resumeBall = useEffectEvent(() => {
    if (!scene.current?.ball.isUp) return
    // Moves the clock to now, so the pause isn't counted as flight time and the ball goes on from
    // where it stopped.
    scene.current.at = performance.now()
    requestFrame()
  })

  useEffect(() => {
    const element = canvas.current!
    const fitCanvas = () => {
      const width = element.clientWidth
      // A hidden canvas has no width. The old scene is kept then, as the scale is divided by the
      // width.
      if (!width) return
      const sharp = Math.min(2, devicePixelRatio || 1)
      element.width = Math.round(width * sharp)
      element.height = Math.round(HEIGHT * sharp)
      const field = { width, height: HEIGHT }
      // A ball in flight keeps its place and streak through a change of size. One at rest is
      // placed anew for the new field.
      const up = scene.current?.ball.isUp ? scene.current.ball : null
      // The order of the spread matters: first the defaults for a new scene, then the values of
      // the old one, then the new width and ball. A pending frame and its time survive this way.
      scene.current = { frame: 0, at: 0, palette: footballPalette(), ...scene.current, width, ball: up ?? restingBall(field) }
      drawScene()
    }
    const sizes = new ResizeObserver(fitCanvas)
    sizes.observe(element)
    // A picture may finish loading while the ball rests and no frames run, so its arrival draws
    // the scene again.
    const stopWatchingImages = onFootballImage(() => drawScene())
    return () => {
      sizes.disconnect()
      stopWatchingImages()
      cancelAnimationFrame(scene.current?.frame ?? 0)
      // Leaving in mid-flight, for example when an opponent is found, still counts the streak so
      // far.
      saveBest(scene.current?.ball.streak ?? 0)
    }
  }, [])

  useEffect(() => {
    if (!active) return
    // Colours are read again on each unfolding, in case they changed meanwhile.
    if (scene.current) scene.current.palette = footballPalette()
    drawScene()
    resumeBall()
    return () => {
      if (!scene.current) return
      cancelAnimationFrame(scene.current.frame)
      // Marks the cancelled frame as gone, which lets resumeBall ask for a new one later.
      scene.current.frame = 0
    }
  }, [active])

  function handleTap(event: PointerEvent<HTMLCanvasElement>): void {
    const now = scene.current
    // Further fingers are ignored, so one touch with two fingers can't count as two kicks.
    if (!active || !now || !event.isPrimary) return
    const box = event.currentTarget.getBoundingClientRect()
    const at = performance.now()
    // Turns the place in the window into one on the canvas, in the same CSS pixels the ball uses.
    // With the canvas at 20 from the left, a tap at 120 gives x 100.
    const place = { x: event.clientX - box.left, y: event.clientY - box.top }
    const kicked = kickBall(now.ball, { width: now.width, height: HEIGHT }, place, at, Math.random())
    if (!kicked) return
    // A resting ball has had no frames, so its last time is old. Without this, the first step
    // after the kick would cover the whole rest. In flight the time is left alone.
    if (!now.ball.isUp) now.at = at
    now.ball = kicked
    haptic('light')
    playSfx('ball-hit')
    setStreak(kicked.streak)
    requestFrame()
  }

  // During a record run the best value rises with the streak, although the store gets it later.
  const most = Math.max(stored, streak)
  return (
    <div className="grid justify-items-center gap-1">
      <div className="relative w-full overflow-hidden rounded-card bg-fill">
        <p className="pointer-events-none absolute inset-x-0 top-3 text-center" aria-live="polite">
          {streak ? (
            <>
              <b className="block text-[34px] text-brand tabular-nums leading-10">{num(streak)}</b>
              <span className="tiny text-ink-muted">{t('football.juggle.streak')}</span>
            </>
          ) : (
            <span className="small rounded-full bg-surface px-3 py-1.5 font-medium shadow-elev-1">{t('football.juggle.hint')}</span>
          )}
        </p>
        <canvas
          ref={canvas}
          role="img"
          aria-label={t('football.juggle.title')}
          className="relative block w-full touch-none"
          style={{ height: HEIGHT }}
          onPointerDown={handleTap}
        />
      </div>
      <p className={cn('small text-ink-muted', !most && 'invisible')}>{t('football.juggle.best', { n: num(most) })}</p>
    </div>
  )
}
