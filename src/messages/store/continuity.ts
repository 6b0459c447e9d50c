/** Grows with every connection and its end: what was said between two of them may have been missed. */
let connection = 0
let isHearing = false
/** By conversation: on which connection its newest messages were read. */
const readOn = new Map<number, number>()

export const currentConnection = (): number => connection
/** `hears`: from now on what is said arrives by itself, or no longer. */
export const changeConnection = (hears: boolean): void => {
  connection++
  isHearing = hears
}
export const noteWhole = (threadId: number, on: number): void => {
  readOn.set(threadId, on)
}

/** Whether every message since the last page must have been heard. */
export const isWhole = (threadId: number): boolean => isHearing && readOn.get(threadId) === connection
