import { pause } from './time'

const PAUSES_MS = [300, 1200]

/** Code or texts that didn't arrive are asked for twice more. */
export async function patiently<T>(load: () => Promise<T>): Promise<T> {
  for (const ms of PAUSES_MS) {
    try {
      return await load()
    } catch {
      await pause(ms)
    }
  }
  return load()
}
