/** Replaces the pauses of `repeatPauses.ts` in unit tests: see `vitest.config.ts`. */
export const REPEAT_PAUSES = [3, 15]
