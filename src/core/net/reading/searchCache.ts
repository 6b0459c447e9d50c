/*
 * Keeps search results in memory for up to a minute, at most 80 at a time, and forgets them when
 * the session changes. An outdated entry is removed when it is asked for.
 */
import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { useTokenStore } from '#/core/session/tokens'
import { MINUTE } from '#/lib/time'

const MAX_ENTRIES = 80
const VALID_MS = MINUTE

/** Recent results by search query. */
export class SearchCache<Value> {
  #entries = new Map<string, { value: Value; at: number }>()

  constructor() {
    // The next user may see other people.
    useTokenStore.subscribe(({ sessionId }, before) => {
      if (sessionId !== before.sessionId) this.#entries.clear()
    })
  }

  get(key: string): Value | undefined {
    const entry = this.#entries.get(key)
    if (!entry) return undefined
    if (elapsedSince(entry.at) <= VALID_MS) return entry.value
    this.#entries.delete(key)
    return undefined
  }

  set(key: string, value: Value): void {
    // A `Map` lists its keys in the order of insertion, so the first one makes room. Replacing a
    // known query needs none.
    if (this.#entries.size >= MAX_ENTRIES && !this.#entries.has(key)) this.#entries.delete(this.#entries.keys().next().value!)
    this.#entries.set(key, { value, at: serverNow() })
  }
}
