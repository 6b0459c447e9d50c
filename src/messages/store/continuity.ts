/** Grows with every connection: what was said between two of them may have been missed. */
let connection = 0
/** By conversation: on which connection its newest messages were read. */
const readOn = new Map<number, number>()

export const currentConnection = (): number => connection
export const beginConnection = (): void => {
  connection++
}
export const noteWhole = (threadId: number, on: number): void => {
  readOn.set(threadId, on)
}

/** Whether every message since the last page must have been heard. */
export const isWhole = (threadId: number): boolean => readOn.get(threadId) === connection
