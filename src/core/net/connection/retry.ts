import { currentSessionId } from '#/core/session/tokens'
import { backoff } from '#/lib/backoff'
import { rethrowBug } from '#/lib/rethrowBug'
import { sleepUntilReconnect } from './onReturnOrReconnect'

async function isAnswered(request: () => unknown): Promise<boolean> {
  try {
    return (await request()) !== false
  } catch (error) {
    rethrowBug(error)
    return false
  }
}

/**
 * Retries something that has just failed, so the first attempt comes after a pause. The pauses grow, and end early when the network or the
 * user returns. Throwing or returning `false` counts as a failure. Stops when the user signs out. Returns whether it succeeded.
 */
export async function retryLater(request: () => unknown): Promise<boolean> {
  const sessionId = currentSessionId()
  const pauses = backoff()
  for (;;) {
    await sleepUntilReconnect(pauses.next())
    if (sessionId !== currentSessionId()) return false
    if (await isAnswered(request)) return true
  }
}

/** The same, with the first attempt now. */
export const retryUntilSuccess = async (request: () => unknown): Promise<boolean> => (await isAnswered(request)) || retryLater(request)

/** Loads code or texts that the app can't do without, also when another user signs in meanwhile. */
export async function loadUntilSuccess<T>(load: () => Promise<T>): Promise<T> {
  const pauses = backoff()
  for (;;) {
    try {
      return await load()
    } catch (error) {
      rethrowBug(error)
      await sleepUntilReconnect(pauses.next())
    }
  }
}
