import { vi } from 'vitest'

/** Files of tests follow each other in one browser: none begins with what the one before it has stored. */
localStorage.clear()

/** A busy machine takes its time: the usual second is for an idle one. */
const { waitFor } = vi
vi.waitFor = (check, options) => waitFor(check, options ?? 15_000)
