export const SECOND = 1000
export const MINUTE = 60 * SECOND
export const HOUR = 60 * MINUTE
export const DAY = 24 * HOUR

/** A begun day counts. */
export const daysUntil = (end: number, now: number): number => Math.max(0, Math.ceil((end - now) / DAY))

export const pause = (ms: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, ms))
