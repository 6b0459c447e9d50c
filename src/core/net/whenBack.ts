import { whenReturned } from '#/lib/foreground'
import { MINUTE } from '#/lib/time'
import { onReconnect } from './reachability'
import { currentSession } from './tokens'

/** Calls `run` when the network or the user returns. Returns a function that stops this. */
export function whenBack(run: () => unknown): () => void {
  if (typeof document === 'undefined' || typeof addEventListener === 'undefined') return () => {}
  const back = () => {
    if (!document.hidden) void run()
  }
  addEventListener('online', back)
  const endings = [onReconnect(back), whenReturned(run), () => removeEventListener('online', back)]
  return () => {
    for (const end of endings) end()
  }
}

const FIRST_PAUSE_MS = 2000
const LONGEST_PAUSE_MS = MINUTE

/** Waits for this time, or until the network or the user returns. */
export const pauseUntilBack = (ms: number): Promise<void> =>
  new Promise((resolve) => {
    const end = () => {
      clearTimeout(timer)
      stop()
      resolve()
    }
    const timer = setTimeout(end, ms)
    const stop = whenBack(end)
  })

async function isAnswered(ask: () => unknown): Promise<boolean> {
  try {
    return (await ask()) !== false
  } catch (error) {
    console.warn('[net]', error)
    return false
  }
}

/**
 * Retries something that has just failed, with increasing pauses and whenever the network or the user returns, until it succeeds. Throwing
 * or returning `false` counts as a failure. Stops when the user signs out. Returns whether it succeeded.
 */
export async function keepRetrying(ask: () => unknown): Promise<boolean> {
  const visit = currentSession()
  for (let pause = FIRST_PAUSE_MS; ; pause = Math.min(LONGEST_PAUSE_MS, pause * 2)) {
    await pauseUntilBack(pause)
    if (visit !== currentSession()) return false
    if (await isAnswered(ask)) return true
  }
}

/** The same, with the first attempt now. */
export const retryUntilAnswered = async (ask: () => unknown): Promise<boolean> => (await isAnswered(ask)) || keepRetrying(ask)
