import { currentSessionId } from '#/core/session/tokens'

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
    const answer = read(...of).finally(() => running.delete(name))
    running.set(name, answer)
    return answer
  }
  const runAgain = async (...of: With) => {
    await running.get(nameOf(of))?.catch(() => {})
    return runShared(...of)
  }
  return Object.assign(runShared, { runAgain })
}
