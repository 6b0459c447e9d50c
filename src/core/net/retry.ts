import { currentSessionId } from '#/core/session/tokens'
import { MINUTE } from '#/lib/time'
import { sleepUntilReconnect } from './onReturnOrReconnect'

const FIRST_PAUSE_MS = 2000
const MAX_PAUSE_MS = MINUTE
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
export async function retryWithBackoff(ask: () => unknown): Promise<boolean> {
  const sessionId = currentSessionId()
  for (let pause = FIRST_PAUSE_MS; ; pause = Math.min(MAX_PAUSE_MS, pause * 2)) {
    await sleepUntilReconnect(pause)
    if (sessionId !== currentSessionId()) return false
    if (await isAnswered(ask)) return true
  }
}

/** The same, with the first attempt now. */
export const retryUntilSuccess = async (ask: () => unknown): Promise<boolean> => (await isAnswered(ask)) || retryWithBackoff(ask)
