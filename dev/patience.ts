import { vi } from 'vitest'
import { TIMEOUT_MS } from './timeoutMs'

/** The default timeout of one second is too short on a busy machine. */
const { waitFor, waitUntil } = vi
const withLongTimeout = (options?: number | { timeout?: number; interval?: number }) => ({
  timeout: TIMEOUT_MS,
  ...(typeof options === 'number' ? { timeout: options } : options),
})
vi.waitFor = (check, options) => waitFor(check, withLongTimeout(options))
vi.waitUntil = (check, options) => waitUntil(check, withLongTimeout(options))
