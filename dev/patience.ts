import { inject, vi } from 'vitest'

declare module 'vitest' {
  interface ProvidedContext {
    /** How long a test waits for something, from `vitest.config.ts`. */
    waitMs: number
  }
}

/** The default timeout of one second is too short on a busy machine. */
const { waitFor, waitUntil } = vi
const withLongTimeout = (options?: number | { timeout?: number; interval?: number }) => ({
  timeout: inject('waitMs'),
  ...(typeof options === 'number' ? { timeout: options } : options),
})
vi.waitFor = (check, options) => waitFor(check, withLongTimeout(options))
vi.waitUntil = (check, options) => waitUntil(check, withLongTimeout(options))
