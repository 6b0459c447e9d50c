/** How long a test waits for anything, including on a busy machine. In runs of a single file, it is less (`vitest.config.ts`). */
export const TIMEOUT_MS = 60_000
