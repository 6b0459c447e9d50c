import { currentVisit } from './tokens'

interface SharedRead<With extends unknown[], T> {
  (...of: With): Promise<T>
  /** For who knows of a change: the one on its way may have been asked for before it. */
  afresh: (...of: With) => Promise<T>
}

/**
 * A read that everybody who asks meanwhile shares. It belongs to one visit: whoever enters next gets an answer of their own, also while
 * the one before is still on its way. What it is asked with tells apart what can't be shared.
 */
export function sharedRead<With extends (string | number | null | undefined)[], T>(read: (...of: With) => Promise<T>): SharedRead<With, T> {
  const running = new Map<string, Promise<T>>()
  const nameOf = (of: With) => [currentVisit(), ...of].join(' ')
  const ask = (...of: With) => {
    const name = nameOf(of)
    const known = running.get(name)
    if (known) return known
    const answer = read(...of).finally(() => running.delete(name))
    running.set(name, answer)
    return answer
  }
  const afresh = async (...of: With) => {
    await running.get(nameOf(of))?.catch(() => {})
    return ask(...of)
  }
  return Object.assign(ask, { afresh })
}
