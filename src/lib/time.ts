export const SECOND = 1000
export const MINUTE = 60 * SECOND
export const HOUR = 60 * MINUTE
export const DAY = 24 * HOUR

/**
 * A day that has begun counts. A minute is subtracted, because a phone's clock may be behind the server's and seven days must not become
 * eight.
 */
export const daysUntil = (end: number, now: number): number => (end <= now ? 0 : Math.max(1, Math.ceil((end - now - MINUTE) / DAY)))

export const pause = (ms: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, ms))
