import { settleAll } from './settleAll'

/** Whether the app is in the background: the user switched apps, locked the phone or took a call. */
export const isInBackground = (): boolean => globalThis.document?.hidden ?? false

/** Calls `run` each time the app goes to the background (`false`) and each time it returns (`true`). Returns a function that stops this. */
export function onVisibilityChange(run: (isForeground: boolean) => unknown): () => void {
  if (typeof document === 'undefined') return () => {}
  const reportVisibility = () => void run(!document.hidden)
  // biome-ignore lint/plugin: every other file calls the functions of this one
  document.addEventListener('visibilitychange', reportVisibility)
  return () => document.removeEventListener('visibilitychange', reportVisibility)
}

const savers = new Set<() => unknown>()

/**
 * Calls `run` each time the app goes to the background, or is about to restart itself. The system may end the app next, so unsaved work is
 * saved here. If saving takes time, `run` returns its promise.
 */
export function onBackground(run: () => unknown): () => void {
  const runOnce = () => run()
  savers.add(runOnce)
  const stop = onVisibilityChange((isForeground) => !isForeground && runOnce())
  return () => {
    savers.delete(runOnce)
    stop()
  }
}

/** Saves what is open, as when the app goes to the background. Call this before the app restarts itself. Takes at most two seconds. */
export const saveOpenWork = (): Promise<void> => settleAll(savers)

/** Calls `run` each time the app returns from the background. `onReturnOrReconnect` (core/net) also runs when the network returns. */
export const onForeground = (run: () => unknown): (() => void) => onVisibilityChange((isForeground) => isForeground && run())
