import { timerText } from '#/core/text/durations'
import { SECOND } from '#/lib/time'

export const VOICE_BARS = 52
const SAMPLE_MS = 55

/** Draws the microphone's volume into the strip on every frame, without rendering. */
export function createLiveWave() {
  let bars: number[] = []
  let [since, sum, count] = [0, 0, 0]
  let clock = ''
  return {
    reset: () => {
      bars = Array(VOICE_BARS).fill(0)
      since = sum = count = 0
      clock = ''
    },
    draw: (root: HTMLElement | null, level: number, elapsedMs: number) => {
      if (!root) return
      root.querySelector<HTMLElement>('[data-halo]')?.style.setProperty('transform', `scale(${1 + level * 0.62})`)
      const text = timerText(elapsedMs / SECOND)
      if (text !== clock) root.querySelector('[data-clock]')!.textContent = clock = text
      sum += level
      count++
      if (elapsedMs - since < SAMPLE_MS) return
      bars = [...bars.slice(1), sum / count]
      ;[since, sum, count] = [elapsedMs, 0, 0]
      const drawn = root.querySelectorAll<HTMLElement>('[data-bars] > i')
      drawn.forEach((bar, k) => {
        bar.style.transform = `scaleY(${0.12 + bars[k]! * 0.88})`
      })
    },
  }
}
