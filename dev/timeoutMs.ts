/** How long a test waits for anything, including on a busy machine. */
export const TIMEOUT_MS = 60_000
