/**
 * Reads something, and again if the user has changed it meanwhile, because the response may lack that. `shown` returns what the phone shows of
 * it. Queued writes don't need this: they have `recent()`.
 */
export async function readCurrent<T>(shown: () => unknown, read: () => Promise<T>): Promise<T> {
  const before = shown()
  const response = await read()
  return shown() === before ? response : readCurrent(shown, read)
}
