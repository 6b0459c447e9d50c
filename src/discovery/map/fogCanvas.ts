import { getPerfProfile } from '#/core/device/perfMode'
import { FOG_FRAGMENT, FOG_VERTEX } from './fogShader'
import { rootColor } from './mapPalette'

/** Thinner fog is invisible, and fog above `FOG_GL_LIMIT` is left to the style sheet. */
const MIN_THICKNESS = 0.002
export const FOG_GL_LIMIT = 0.12
const STIRRED = 0.0005
/** How long the clouds keep moving after the density has stopped changing. */
const SETTLE_MS = 500

/** Red, green and blue from 0 to 1. Invalid text gives white. */
export function colorParts(text: string): [number, number, number] {
  const digits = text.trim().replace('#', '')
  const full = (digits.length === 3 ? digits.replace(/./g, '$&$&') : digits).slice(0, 6)
  const value = /^[\da-f]{6}$/i.test(full) ? Number.parseInt(full, 16) : 0xffffff
  return [value >> 16, (value >> 8) & 255, value & 255].map((part) => part / 255) as [number, number, number]
}

function programOf(gl: WebGLRenderingContext): WebGLProgram | null {
  const program = gl.createProgram()
  for (const [kind, source] of [
    [gl.VERTEX_SHADER, FOG_VERTEX],
    [gl.FRAGMENT_SHADER, FOG_FRAGMENT],
  ] as const) {
    const shader = gl.createShader(kind)
    if (!shader) return null
    gl.shaderSource(shader, source)
    gl.compileShader(shader)
    gl.attachShader(program, shader)
    // Deleted only together with the program.
    gl.deleteShader(shader)
  }
  gl.linkProgram(program)
  return gl.getProgramParameter(program, gl.LINK_STATUS) ? program : null
}

interface FogOptions {
  focusY: number
  density: () => number
  /** WebGL is unavailable or was lost. */
  onFail: () => void
}

export interface FogCanvas {
  /** Call it when the density has changed. */
  startDrawing: () => void
  recolor: () => void
  remove: () => void
}

/** Draws light fog on its own canvas, only while it changes. */
export function fogCanvas(host: HTMLElement, { focusY, density, onFail }: FogOptions): FogCanvas | null {
  const canvas = document.createElement('canvas')
  canvas.ariaHidden = 'true'
  canvas.className = 'fog-canvas'
  const gl = canvas.getContext('webgl', {
    alpha: true,
    antialias: false,
    depth: false,
    stencil: false,
    preserveDrawingBuffer: false,
    powerPreference: 'low-power',
  })
  const program = gl && programOf(gl)
  if (!gl || !program) return null
  host.append(canvas)

  const quad = gl.createBuffer()
  gl.bindBuffer(gl.ARRAY_BUFFER, quad)
  gl.bufferData(gl.ARRAY_BUFFER, new Float32Array([-1, -1, 1, -1, -1, 1, -1, 1, 1, -1, 1, 1]), gl.STATIC_DRAW)
  // biome-ignore lint/correctness/useHookAtTopLevel: a function of WebGL, not a hook
  gl.useProgram(program)
  const corner = gl.getAttribLocation(program, 'corner')
  gl.enableVertexAttribArray(corner)
  gl.vertexAttribPointer(corner, 2, gl.FLOAT, false, 0, 0)
  const uniformLocation = (name: string) => gl.getUniformLocation(program, name)
  const places = {
    size: uniformLocation('size'),
    focus: uniformLocation('focus'),
    seconds: uniformLocation('seconds'),
    cover: uniformLocation('cover'),
  }
  gl.enable(gl.BLEND)
  gl.blendFuncSeparate(gl.SRC_ALPHA, gl.ONE_MINUS_SRC_ALPHA, gl.ONE, gl.ONE_MINUS_SRC_ALPHA)

  const { fogFps, fogScale } = getPerfProfile()
  let frame = 0
  let woken: number | null = null
  let drawn = Number.NEGATIVE_INFINITY
  let last = { cover: Number.NaN, at: 0 }

  const setOpacity = (opacity: string) => {
    if (canvas.style.opacity !== opacity) canvas.style.opacity = opacity
  }
  function drawFrame(now: number): void {
    frame = 0
    if (woken === null) {
      woken = now
      last.at = now
    }
    const thick = density()
    if (!(Math.abs(thick - last.cover) <= STIRRED)) last = { cover: thick, at: now }
    if (thick <= MIN_THICKNESS || thick > FOG_GL_LIMIT) {
      if (thick <= MIN_THICKNESS) gl!.clear(gl!.COLOR_BUFFER_BIT)
      setOpacity('0')
      return
    }
    setOpacity('1')
    if (now - last.at > SETTLE_MS) return
    frame = requestAnimationFrame(drawFrame)
    // Frames may come up to 2 ms early.
    if (now - drawn < 1000 / fogFps - 2) return
    drawn = now
    gl!.uniform2f(places.focus, 0.5, focusY)
    gl!.uniform1f(places.seconds, (now - woken) / 1000)
    gl!.uniform1f(places.cover, thick)
    gl!.clear(gl!.COLOR_BUFFER_BIT)
    gl!.drawArrays(gl!.TRIANGLES, 0, 6)
  }
  function startDrawing(): void {
    if (frame) return
    woken = null
    frame = requestAnimationFrame(drawFrame)
  }
  function recolor(): void {
    gl!.uniform3f(uniformLocation('light'), ...colorParts(rootColor('--kv-cloud', '#e9ecff')))
    gl!.uniform3f(uniformLocation('shade'), ...colorParts(rootColor('--kv-cloud-2', '#9aa3c7')))
    gl!.uniform3f(uniformLocation('veil'), ...colorParts(rootColor('--kv-map-veil', '#070b1a')))
    startDrawing()
  }
  const sizes = new ResizeObserver(() => {
    const scale = Math.min(devicePixelRatio || 1, 2) * fogScale
    const width = Math.max(1, Math.round(canvas.clientWidth * scale))
    const height = Math.max(1, Math.round(canvas.clientHeight * scale))
    if (canvas.width !== width || canvas.height !== height) {
      canvas.width = width
      canvas.height = height
    }
    gl.viewport(0, 0, width, height)
    gl.uniform2f(places.size, width, height)
    startDrawing()
  })
  sizes.observe(canvas)
  recolor()

  const removeCanvas = () => {
    sizes.disconnect()
    cancelAnimationFrame(frame)
    canvas.removeEventListener('webglcontextlost', handleContextLost)
    canvas.remove()
  }
  function handleContextLost(event: Event): void {
    event.preventDefault()
    removeCanvas()
    onFail()
  }
  canvas.addEventListener('webglcontextlost', handleContextLost)
  return {
    startDrawing,
    recolor,
    remove: () => {
      removeCanvas()
      gl.deleteBuffer(quad)
      gl.deleteProgram(program)
      gl.getExtension('WEBGL_lose_context')?.loseContext()
    },
  }
}
