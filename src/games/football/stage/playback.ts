import type { Point } from '../rules/pitch'
import { FRAME_SIZE, type ShotContact } from '../rules/simulateShot'
import { STEP_SECONDS } from '../rules/stepWorld'
import { BALL } from '../rules/world'

export const PLAYBACK_FRAME_MS = STEP_SECONDS * 1000
/** A phone that is too slow for this limit plays the shot in slow motion, instead of skipping frames. */
export const MAX_FRAMES_PER_PAINT = 8

/** A callback for a certain frame. */
export interface PlaybackMark {
  f: number
  fn: (frameMs: number) => void
}

/** The visible positions. Changed in place, so that frames create no garbage. */
export interface Shown {
  at: Point[]
  /** Distance that the ball has rolled, in pitch units. */
  ballRoll: number
}

function showBetween(shown: Shown, frames: Float64Array, from: number, to: number, share: number): void {
  const ball = shown.at[BALL]!
  const { x, y } = ball
  for (let k = 0; k < shown.at.length; k++) {
    const body = shown.at[k]!
    const before = from * FRAME_SIZE + 2 * k
    const after = to * FRAME_SIZE + 2 * k
    body.x = frames[before]! + (frames[after]! - frames[before]!) * share
    body.y = frames[before + 1]! + (frames[after + 1]! - frames[before + 1]!) * share
  }
  shown.ballRoll += Math.hypot(ball.x - x, ball.y - y)
}

/** Plays a recorded shot. */
export class Playback {
  /** Resolves once, even if the playback is interrupted. */
  readonly ended: Promise<void>
  private settle!: () => void
  private next = 0
  private contact = 0
  private mark = 0

  constructor(
    private readonly frames: Float64Array,
    private readonly contacts: readonly ShotContact[],
    private readonly marks: readonly PlaybackMark[],
    private readonly onContact: (contact: ShotContact) => void,
  ) {
    this.ended = new Promise((resolve) => {
      this.settle = resolve
    })
  }

  private get total(): number {
    return this.frames.length / FRAME_SIZE
  }

  get over(): boolean {
    return this.next >= this.total
  }

  /** Advances by whole frames, and interpolates by the fraction `rest` of the next one. */
  advance(shown: Shown, count: number, rest: number): void {
    for (let n = 0; n < count && !this.over; n++) {
      const f = this.next++
      showBetween(shown, this.frames, f, f, 0)
      while (this.contact < this.contacts.length && this.contacts[this.contact]!.f <= f) this.onContact(this.contacts[this.contact++]!)
      while (this.mark < this.marks.length && this.marks[this.mark]!.f <= f) this.marks[this.mark++]!.fn(PLAYBACK_FRAME_MS)
    }
    if (this.next > 0 && !this.over && rest > 0) showBetween(shown, this.frames, this.next - 1, this.next, rest)
  }

  /** Jumps to the final positions, without callbacks. */
  skip(shown: Shown): void {
    const last = this.total - 1
    if (last >= 0) showBetween(shown, this.frames, last, last, 0)
    this.end()
  }

  end(): void {
    this.next = this.total
    this.settle()
  }
}
