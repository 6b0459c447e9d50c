export type SkipReason = 'none' | 'no-webgl' | 'load-failed' | 'load-slow' | 'timed-out' | 'read-failed'

let last: SkipReason = 'none'
const told = new Set<SkipReason>()

/** Why a check could not run. The console is told of each reason once. */
export function noteScreeningSkip(reason: SkipReason): void {
  last = reason
  if (told.has(reason)) return
  told.add(reason)
  console.warn(`[nsfw] check skipped (${reason})`)
}

/** The last reason in this run; the server gets it along with what went unchecked. */
export const screeningSkipReason = (): SkipReason => last

/** This phone can look at nothing, and another try wouldn't help. */
export const isScreeningImpossible = (): boolean => told.has('no-webgl')
