import { MINUTE } from '#/lib/time'
import { elapsedSince, serverNow } from './serverClock'
import { useTokenStore } from './tokens'

const MOST_ENTRIES = 80
const VALID_MS = MINUTE

/** Recent results by search query. */
export class SearchCache<Value> {
  #entries = new Map<string, { value: Value; at: number }>()

  constructor() {
    // The next user may see other people.
    useTokenStore.subscribe(({ visit }, before) => {
      if (visit !== before.visit) this.#entries.clear()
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
    if (this.#entries.size >= MOST_ENTRIES && !this.#entries.has(key)) this.#entries.delete(this.#entries.keys().next().value!)
    this.#entries.set(key, { value, at: serverNow() })
  }
}

/** Whether a request was aborted for a newer one, so that no error should show. */
export const isAbortError = (error: unknown): boolean => error instanceof Error && error.name === 'AbortError'
