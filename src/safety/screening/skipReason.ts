import { useModelLoad } from './modelLoad'

export type SkipReason = 'none' | 'no-webgl' | 'load-failed' | 'load-slow' | 'timed-out' | 'read-failed'

let last: SkipReason = 'none'
const loggedReasons = new Set<SkipReason>()

/** Records why a check couldn't run. Each reason is logged once. */
export function noteScreeningSkip(reason: SkipReason): void {
  last = reason
  if (loggedReasons.has(reason)) return
  loggedReasons.add(reason)
  console.warn(`[nsfw] check skipped (${reason})`)
}

/** The last reason since the start. It is sent to the server with unchecked files. */
export const screeningSkipReason = (): SkipReason => last

/** This phone can't run the classifier at all, so retrying is useless. */
export const isScreeningImpossible = (): boolean => loggedReasons.has('no-webgl')

/** Why the last check had no result: this phone can't run the classifier, or couldn't load it, or the check itself has failed. */
export function screeningTrouble(): 'unable' | 'unloaded' | 'unchecked' {
  if (isScreeningImpossible()) return 'unable'
  const { status } = useModelLoad.getState()
  return status === 'loading' || status === 'failed' ? 'unloaded' : 'unchecked'
}
