import { create } from 'zustand'

const FAILED_MS = 4000
const SLOW_ABOVE_MS = 1200
const FINE_UP_TO_MS = 700

/** The smoothed response time of requests in matches, in ms. 0: not measured yet. */
export const useNetQuality = create(() => ({ rtt: 0, slow: false }))

function setNetQuality(rtt: number, slow: boolean): void {
  const now = useNetQuality.getState()
  if (now.rtt !== rtt || now.slow !== slow) useNetQuality.setState({ rtt, slow })
}

export function noteRtt(ms: number, failed = false): void {
  const { rtt, slow } = useNetQuality.getState()
  const sample = failed ? FAILED_MS : ms
  const next = Math.round(rtt ? 0.67 * rtt + 0.33 * sample : sample)
  setNetQuality(next, next > (slow ? FINE_UP_TO_MS : SLOW_ABOVE_MS))
}

/** The connection works again, so earlier measurements no longer count. */
export function noteRecovery(ms = 0): void {
  if (useNetQuality.getState().slow) setNetQuality(ms, ms > SLOW_ABOVE_MS)
}
