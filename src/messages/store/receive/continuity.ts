/** Increases with every connect and disconnect. Messages sent between two connections may have been missed. */
let connection = 0
let isHearing = false
/** By conversation: the connection on which its newest messages were loaded. */
const readOn = new Map<number, number>()

export const currentConnection = (): number => connection
/** `hears`: whether messages arrive live from now on. */
export const changeConnection = (hears: boolean): void => {
  connection++
  isHearing = hears
}
export const noteFullyRead = (threadId: number, on: number): void => {
  readOn.set(threadId, on)
}

/** Whether the newest messages were loaded since the last connect or disconnect. */
export const isReadSince = (threadId: number): boolean => readOn.get(threadId) === connection
/** Whether the phone must have received every message since the last loaded page. */
export const hasEveryMessage = (threadId: number): boolean => isHearing && isReadSince(threadId)
