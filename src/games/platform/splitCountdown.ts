export interface Countdown {
  big: number
  small: number
  /** `hm`: hours and minutes. `ms`: minutes and seconds. */
  unit: 'hm' | 'ms'
  over: boolean
}

/** The two numbers that a clock shows for the remaining time. */
export function splitCountdown(msLeft: number): Countdown {
  const seconds = Math.floor(Math.max(0, msLeft) / 1000)
  const minutes = Math.floor(seconds / 60)
  return minutes >= 60
    ? { big: Math.floor(minutes / 60), small: minutes % 60, unit: 'hm', over: false }
    : { big: minutes, small: seconds % 60, unit: 'ms', over: msLeft <= 0 }
}
