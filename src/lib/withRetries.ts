import { pause } from './time'

const PAUSES_MS = [300, 1200]

/** Loads code or texts, with up to two retries. */
export async function withRetries<T>(load: () => Promise<T>): Promise<T> {
  for (const ms of PAUSES_MS) {
    try {
      return await load()
    } catch {
      await pause(ms)
    }
  }
  return load()
}
