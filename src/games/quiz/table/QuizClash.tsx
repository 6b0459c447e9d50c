import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { usePerfMode } from '#/core/device/perfMode'
import { clamp } from '#/lib/clamp'
import { FRAGMENT, VERTEX } from './clashShader'
import { useClashColors } from './themeColors'

interface QuizClashProps {
  /** A `performance.now()` time, in ms. */
  startAt: number
  duration: number
  /** When the two fronts meet, as a fraction of the duration. */
  impactAt: number
}

/** An effect across the whole stage: two fronts of light that collide. With reduced motion, "VS" is shown instead. */
export function QuizClash(props: QuizClashProps) {
  const still = usePrefersReducedMotion()
  const [failed, setFailed] = useState(false)
  if (still || failed)
    return (
      <b dir="ltr" aria-hidden="true" className="pointer-events-none absolute inset-0 grid place-items-center text-[44px] text-ink-muted">
        VS
      </b>
    )
  return <Clash {...props} onFail={() => setFailed(true)} />
}

function Clash({ startAt, duration, impactAt, onFail }: QuizClashProps & { onFail: () => void }) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const low = usePerfMode() === 'lite'
  const colors = useClashColors(canvas)
  const fail = useEffectEvent(onFail)
  const shaderInputs = useEffectEvent((began: number) => ({
    progress: clamp((performance.now() - startAt) / duration, 0, 1),
    impact: clamp(impactAt, 0.05, 0.6),
    tick: 100 / Math.max(1, duration),
    time: (performance.now() - began) / 1000,
    spokes: low ? 12 : 24,
    seam: low ? 0 : 1,
    ...colors,
  }))

  useEffect(() => {
    const element = canvas.current!
    const ratio = low ? 1 : clamp(devicePixelRatio, 1, 1.5)
    element.width = Math.round(element.clientWidth * ratio)
    element.height = Math.round(element.clientHeight * ratio)
    const draw = paintClash(element)
    if (!draw) return fail()
    const began = performance.now()
    const paintFrame = () => {
      draw(shaderInputs(began))
      frame = requestAnimationFrame(paintFrame)
    }
    let frame = requestAnimationFrame(paintFrame)
    return () => cancelAnimationFrame(frame)
  }, [low])
  return (
    <span aria-hidden="true" className="pointer-events-none absolute inset-0">
      <canvas ref={canvas} className="size-full" />
    </span>
  )
}

type Inputs = Record<string, number | readonly [number, number, number]>

/** Returns a function that draws a frame; null if WebGL isn't available. */
function paintClash(canvas: HTMLCanvasElement): ((inputs: Inputs) => void) | null {
  const gl = canvas.getContext('webgl', { antialias: false, depth: false, stencil: false, powerPreference: 'low-power' })
  if (!gl) return null
  const program = gl.createProgram()
  for (const [kind, source] of [
    [gl.VERTEX_SHADER, VERTEX],
    [gl.FRAGMENT_SHADER, FRAGMENT],
  ] as const) {
    const shader = gl.createShader(kind)!
    gl.shaderSource(shader, source)
    gl.compileShader(shader)
    gl.attachShader(program, shader)
  }
  gl.linkProgram(program)
  if (!gl.getProgramParameter(program, gl.LINK_STATUS)) return null
  // biome-ignore lint/correctness/useHookAtTopLevel: a function of WebGL, not a hook
  gl.useProgram(program)
  gl.bindBuffer(gl.ARRAY_BUFFER, gl.createBuffer())
  // One triangle covers the whole canvas.
  gl.bufferData(gl.ARRAY_BUFFER, new Float32Array([-1, -1, 3, -1, -1, 3]), gl.STATIC_DRAW)
  const corner = gl.getAttribLocation(program, 'corner')
  gl.enableVertexAttribArray(corner)
  gl.vertexAttribPointer(corner, 2, gl.FLOAT, false, 0, 0)
  const places = new Map<string, WebGLUniformLocation | null>()
  const placeOf = (name: string) => {
    if (!places.has(name)) places.set(name, gl.getUniformLocation(program, name))
    return places.get(name)!
  }
  return (inputs) => {
    gl.viewport(0, 0, canvas.width, canvas.height)
    for (const [name, value] of Object.entries({ ...inputs, aspect: canvas.width / Math.max(1, canvas.height) }))
      if (typeof value === 'number') gl.uniform1f(placeOf(name), value)
      else gl.uniform3fv(placeOf(name), value as number[])
    gl.drawArrays(gl.TRIANGLES, 0, 3)
  }
}
