import type { MatchStep } from './gameMatch'

interface StepPlayerOptions<Step extends MatchStep> {
  /** Shows one step. Resolves to false if it got stuck or doesn't fit what is shown. */
  show: (step: Step) => Promise<boolean>
  canPlay: () => boolean
  /** The steps don't lead on from what is shown, so the whole match has to be read. */
  onGap: () => void
}

/** Shows the steps of a match one after the other, in the order of their versions and each only once. */
export class StepPlayer<Step extends MatchStep> {
  /** The version on the screen; −1 before the first match. */
  version = -1
  /** Steps that haven't been shown yet, by version. */
  readonly #waiting = new Map<number, Step>()
  #playing: Promise<void> | null = null
  readonly #options: StepPlayerOptions<Step>

  constructor(options: StepPlayerOptions<Step>) {
    this.#options = options
  }

  get waitingCount(): number {
    return this.#waiting.size
  }

  /** The version on the screen after all waiting steps. */
  get latestVersion(): number {
    return Math.max(this.version, ...this.#waiting.keys())
  }

  get isPlaying(): boolean {
    return this.#playing !== null
  }

  add(steps: readonly Step[]): void {
    for (const step of steps) if (step.version > this.version) this.#waiting.set(step.version, step)
  }

  /** The whole match was read. Only later steps are still to be shown. */
  skipTo(version: number): void {
    this.version = version
    for (const waiting of this.#waiting.keys()) if (waiting <= version) this.#waiting.delete(waiting)
  }

  clear(): void {
    this.#waiting.clear()
  }

  play(): void {
    if (this.#playing || !this.#waiting.size || !this.#options.canPlay()) return
    this.#playing = this.#playWaiting().finally(() => {
      this.#playing = null
      this.play()
    })
  }

  /** Resolves when no step is being shown. */
  async whenIdle(): Promise<void> {
    while (this.#playing) await this.#playing
  }

  async #playWaiting(): Promise<void> {
    const { show, canPlay, onGap } = this.#options
    while (this.#waiting.size && canPlay()) {
      const next = this.#waiting.get(this.version + 1)
      if (!next) return onGap()
      this.skipTo(next.version)
      if (!(await show(next))) return onGap()
    }
  }
}
