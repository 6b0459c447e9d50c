import { currentSessionId } from '#/core/session/tokens'
import { rethrowBug } from '#/lib/rethrowBug'

interface SharedRead<With extends unknown[], T> {
  (...of: With): Promise<T>
  /** For callers that know of somebody else's change, which the pending read may have missed. */
  runAgain: (...of: With) => Promise<T>
}

/**
 * Wraps a read so that concurrent callers share one request. It belongs to one user session: the next user gets their own response even
 * while the previous read is pending. Calls with different arguments aren't shared.
 */
export function dedupe<With extends (string | number | null | undefined)[], T>(read: (...of: With) => Promise<T>): SharedRead<With, T> {
  const running = new Map<string, Promise<T>>()
  const nameOf = (of: With) => [currentSessionId(), ...of].join(' ')
  const runShared = (...of: With) => {
    const name = nameOf(of)
    const known = running.get(name)
    if (known) return known
    const reading = read(...of)
    // Many callers go on without a response, and would ignore a bug as well.
    reading.catch(rethrowBug)
    const answer = reading.finally(() => running.delete(name))
    running.set(name, answer)
    return answer
  }
  const runAgain = async (...of: With) => {
    const name = nameOf(of)
    const pending = running.get(name)
    await pending?.catch(() => {})
    // If the caller's user has left meanwhile, the next one must not read in their name.
    return pending && name !== nameOf(of) ? pending : runShared(...of)
  }
  return Object.assign(runShared, { runAgain })
}
