import { getPerfMode } from '#/core/device/perfMode'
import { onBackground } from '#/lib/foreground'
import type { Point } from '../rules/pitch'
import type { ShotContact } from '../rules/simulateShot'
import type { FootballSide, Spot } from '../rules/world'
import { type AimPreview, aimOf, type Drag, nearestDisc, pullBack } from './aim'
import { forgetDiscFaces } from './drawDisc'
import { type ClockState, drawFrame } from './drawFrame'
import { drawPitch, type PitchKit } from './drawPitch'
import { onFootballImage } from './footballImages'
import { type FootballPalette, footballPalette } from './palette'
import { fitView, type PitchFacing, type PitchView, toPitch, toScreen } from './pitchView'
import { MAX_FRAMES_PER_PAINT, PLAYBACK_FRAME_MS, Playback, type PlaybackMark, type Shown } from './playback'

/** The match's state, as the component passes it. */
export interface PitchState {
  /** The eleven bodies at rest. */
  bodies: readonly Spot[]
  turn: FootballSide | null
  mySide: FootballSide | null
  canAim: boolean
  kit: PitchKit
  view?: PitchFacing
  /** Covered space at the canvas's edges, in px. */
  inset?: Partial<Record<'top' | 'bottom' | 'left' | 'right', number>>
  /** Free space around the pitch, in pitch units. */
  margins?: Partial<Record<'side' | 'end', number>>
  onShot?: (disc: number, ix: number, iy: number) => void
  onContact?: (i: number, j: number, speed: number, at: Point) => void
  onDrag?: (dragging: boolean) => void
  onAim?: (preview: AimPreview | null) => void
  /** Converts a touch position if the canvas is rotated on the screen. */
  toLocal?: (clientX: number, clientY: number, canvas: HTMLCanvasElement) => Point | null | undefined
}

export interface PitchCanvasHandle {
  /** Plays a shot. The promise resolves when the playback has ended or was interrupted. */
  play: (frames: Float64Array, contacts?: readonly ShotContact[], marks?: readonly PlaybackMark[]) => Promise<void>
  /** Stops a playback and shows these positions. */
  still: (bodies: readonly Spot[]) => void
  flash: (side: FootballSide) => void
  clock: (state: ClockState | null) => void
  /** Converts a point of the pitch to CSS pixels on the canvas. */
  project: (x: number, y: number) => Point
  /** CSS pixels per pitch unit. */
  scale: () => number
}

const FLASH_MS = 900
const FIRST_TICK_MS = 1000 / 60

const isEqual = (one: object = {}, other: object = {}): boolean => JSON.stringify(one) === JSON.stringify(other)

/** Draws the pitch on its canvas without React. The static part is drawn once and copied into each frame. */
export class PitchStage implements PitchCanvasHandle {
  private readonly ground = document.createElement('canvas')
  private readonly context: CanvasRenderingContext2D
  private readonly shown: Shown = { at: [], ballRoll: 0 }
  private view: PitchView = { s: 1, ox: 0, oy: 0, view: 'a' }
  private palette!: FootballPalette
  private size = { width: 0, height: 0, ratio: 1 }
  private drag: (Drag & { pointer: number }) | null = null
  /** A shot that is previewed without a touch, for keyboard users. */
  private previewedDrag: Drag | null = null
  private goal: { side: FootballSide; since: number } | null = null
  private turnClock: ClockState | null = null
  private playback: Playback | null = null
  private pulseSince = performance.now()
  private request = 0
  private lastTick: number | null = null
  /** Playback frames that are due but not shown yet. */
  private dueFrames = 0
  private readonly left = new AbortController()

  constructor(
    private readonly canvas: HTMLCanvasElement,
    private state: PitchState,
  ) {
    this.context = canvas.getContext('2d', { alpha: false })!
    this.placeBodies(state.bodies)
    this.measureCanvas()
    const watcher = new ResizeObserver(() => this.measureCanvas())
    watcher.observe(canvas)
    const stopWatchingImages = onFootballImage((key) => (/^(stadium|pitch)\//.test(key) ? this.repaintGround() : this.requestFrame()))
    const { signal } = this.left
    signal.addEventListener('abort', () => {
      watcher.disconnect()
      stopWatchingImages()
      cancelAnimationFrame(this.request)
      this.endPlayback()
    })
    canvas.addEventListener('pointerdown', this.handlePress, { signal })
    canvas.addEventListener('pointermove', this.handleMove, { signal })
    canvas.addEventListener('pointerup', this.handleRelease, { signal })
    for (const lost of ['pointercancel', 'lostpointercapture'] as const)
      canvas.addEventListener(lost, ({ pointerId }) => pointerId === this.drag?.pointer && this.cancelDrag(), { signal })
    canvas.addEventListener('contextmenu', (event) => event.preventDefault(), { signal })
    for (const layer of [canvas, this.ground]) layer.addEventListener('contextrestored', this.restorePictures, { signal })
    signal.addEventListener(
      'abort',
      onBackground(() => this.skipPlayback()),
    )
  }

  dispose(): void {
    this.left.abort()
  }

  /** Applies the changes since the last call. */
  update(next: PitchState): void {
    const last = this.state
    this.state = next
    if (next.bodies !== last.bodies && !this.playback) this.placeBodies(next.bodies)
    if (next.turn !== last.turn || next.mySide !== last.mySide || next.canAim !== last.canAim) this.pulseSince = performance.now()
    if (!next.canAim) {
      this.cancelDrag()
      this.previewedDrag = null
    }
    if (next.view !== last.view || !isEqual(next.inset, last.inset) || !isEqual(next.margins, last.margins)) this.fitPitch()
    else if (!isEqual(next.kit, last.kit)) this.repaintGround()
    this.requestFrame()
  }

  /** Call it when the theme or the performance mode has changed. */
  recolor(): void {
    this.measureCanvas()
    this.repaintGround()
  }

  play = (frames: Float64Array, contacts: readonly ShotContact[] = [], marks: readonly PlaybackMark[] = []): Promise<void> => {
    this.endPlayback()
    this.cancelDrag()
    if (frames.length === 0) return Promise.resolve()
    const playback = new Playback(frames, contacts, marks, ({ i, j, speed, at }) => this.state.onContact?.(i, j, speed, at))
    if (document.hidden) playback.skip(this.shown)
    else this.playback = playback
    this.requestFrame()
    return playback.ended
  }

  still = (bodies: readonly Spot[]): void => {
    this.endPlayback()
    this.placeBodies(bodies)
    this.shown.ballRoll = 0
    this.requestFrame()
  }

  flash = (side: FootballSide): void => {
    this.goal = { side, since: performance.now() }
    this.requestFrame()
  }

  clock = (clock: ClockState | null): void => {
    const last = this.turnClock
    this.turnClock = clock
    if (clock?.seconds !== last?.seconds || clock?.side !== last?.side) this.requestFrame()
  }

  previewDrag(drag: Drag | null): void {
    this.previewedDrag = drag
    this.requestFrame()
  }

  project = (x: number, y: number): Point => toScreen(this.view, x, y)

  scale = (): number => this.view.s

  private placeBodies(bodies: readonly Spot[]): void {
    this.shown.at = bodies.map(([x, y]) => ({ x, y }))
  }

  private endPlayback(): void {
    const { playback } = this
    this.playback = null
    playback?.end()
  }

  private skipPlayback(): void {
    const { playback } = this
    this.playback = null
    playback?.skip(this.shown)
    this.cancelDrag()
  }

  private measureCanvas(): void {
    const { canvas, size } = this
    const box = canvas.getBoundingClientRect()
    const width = canvas.clientWidth || box.width
    const height = canvas.clientHeight || box.height
    const ratio = Math.min(devicePixelRatio, getPerfMode() === 'lite' ? 1.5 : 2)
    if (!width || !height || (width === size.width && height === size.height && ratio === size.ratio)) return
    this.size = { width, height, ratio }
    for (const layer of [canvas, this.ground]) {
      layer.width = Math.round(width * ratio)
      layer.height = Math.round(height * ratio)
    }
    this.fitPitch()
    // In the same frame as the resize, so that the canvas is never visibly empty.
    this.paintFrame(performance.now())
  }

  private fitPitch(): void {
    const { width, height } = this.size
    if (!width) return
    const { view, inset, margins } = this.state
    this.view = fitView(width, height, view, { ...inset, ...margins })
    this.repaintGround()
  }

  private repaintGround(): void {
    const { width, height, ratio } = this.size
    if (!width) return
    this.palette = footballPalette()
    const ground = this.ground.getContext('2d', { alpha: false })!
    ground.setTransform(ratio, 0, 0, ratio, 0, 0)
    drawPitch(ground, width, height, this.view, this.state.kit, this.palette, getPerfMode() === 'lite')
    this.requestFrame()
  }

  /** In the background, phones may take away what canvases contain. They return empty. */
  private restorePictures = (): void => {
    forgetDiscFaces()
    this.repaintGround()
  }

  private paintFrame(now: number): void {
    const { width, ratio } = this.size
    if (!width) return
    const flash = this.goal ? Math.max(0, 1 - (now - this.goal.since) / FLASH_MS) : 0
    if (flash === 0) this.goal = null
    const { turn, mySide, kit } = this.state
    const canvas = this.context
    canvas.setTransform(1, 0, 0, 1, 0, 0)
    canvas.drawImage(this.ground, 0, 0)
    canvas.scale(ratio, ratio)
    drawFrame(canvas, this.view, kit, this.palette, {
      at: this.shown.at,
      ballRoll: this.shown.ballRoll,
      turn,
      mySide,
      drag: this.drag ?? this.previewedDrag,
      flash: Math.min(1, flash),
      flashSide: this.goal?.side ?? null,
      clock: this.turnClock,
      pulse: 0.5 + 0.5 * Math.sin((now - this.pulseSince) / 420),
      lite: getPerfMode() === 'lite',
    })
  }

  private get canShoot(): boolean {
    const { canAim, turn, mySide } = this.state
    return canAim && mySide !== null && turn === mySide
  }

  private requestFrame(): void {
    this.request ||= requestAnimationFrame(this.handleFrame)
  }

  private handleFrame = (now: number): void => {
    this.request = 0
    this.dueFrames += (this.lastTick === null ? FIRST_TICK_MS : now - this.lastTick) / PLAYBACK_FRAME_MS
    this.lastTick = now
    const frames = Math.min(MAX_FRAMES_PER_PAINT, Math.floor(this.dueFrames))
    this.dueFrames = Math.min(1, this.dueFrames - frames)
    const { playback } = this
    playback?.advance(this.shown, frames, this.dueFrames)
    if (playback && playback === this.playback && playback.over) this.endPlayback()
    this.paintFrame(now)
    const breathes = this.canShoot && !this.playback && getPerfMode() !== 'lite'
    if (this.playback || this.drag || this.goal || breathes) return void this.requestFrame()
    this.lastTick = null
    this.dueFrames = 0
  }

  private pitchPoint({ clientX, clientY }: PointerEvent): Point {
    const { canvas, state } = this
    let local = state.toLocal?.(clientX, clientY, canvas)
    if (!local) {
      const { left, top } = canvas.getBoundingClientRect()
      local = { x: clientX - left, y: clientY - top }
    }
    return toPitch(this.view, local.x, local.y)
  }

  private handlePress = (event: PointerEvent): void => {
    const { mySide, onDrag } = this.state
    if (!this.canShoot || !mySide || this.playback || this.drag || (event.pointerType === 'mouse' && event.button !== 0)) return
    const point = this.pitchPoint(event)
    const disc = nearestDisc(this.shown.at, mySide, point)
    if (disc === null) return
    event.preventDefault()
    this.canvas.setPointerCapture(event.pointerId)
    this.drag = { disc, to: point, pull: 0, pointer: event.pointerId }
    onDrag?.(true)
    this.requestFrame()
  }

  private handleMove = (event: PointerEvent): void => {
    const { drag, state } = this
    if (event.pointerId !== drag?.pointer) return
    const disc = this.shown.at[drag.disc]!
    Object.assign(drag, pullBack(drag.disc, disc, this.pitchPoint(event)))
    state.onAim?.(aimOf(drag, disc))
  }

  private handleRelease = (event: PointerEvent): void => {
    const { drag } = this
    if (event.pointerId !== drag?.pointer) return
    const shot = aimOf(drag, this.shown.at[drag.disc]!)
    this.cancelDrag()
    const { left, right, top, bottom } = this.canvas.getBoundingClientRect()
    const { clientX, clientY } = event
    const within = clientX >= left && clientX <= right && clientY >= top && clientY <= bottom
    if (shot && within && this.canShoot) this.state.onShot?.(shot.disc, shot.ix, shot.iy)
  }

  /** Cancels the current drag without a shot. */
  private cancelDrag(): void {
    if (!this.drag) return
    this.drag = null
    this.state.onDrag?.(false)
    this.state.onAim?.(null)
    this.requestFrame()
  }
}
