const requestTimes = new WeakMap<object, number>()
/** `apiRequest` calls this for each of its responses. */
export function noteRequestTime(response: unknown, requestedAt: number): void {
  if (response !== null && typeof response === 'object') requestTimes.set(response, requestedAt)
}

/**
 * When a response of `apiRequest` was requested, as `performance.now()`. It may lack all that has changed since. Anything else, such as a part
 * of a response, counts as older than every change.
 */
export const requestTimeOf = (response: unknown): number => requestTimes.get(response as object) ?? Number.NEGATIVE_INFINITY
