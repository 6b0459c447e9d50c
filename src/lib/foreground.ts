/** Whether the app is in the background: the user switched apps, locked the phone or took a call. */
export const isAway = (): boolean => globalThis.document?.hidden ?? false

/** Calls `run` each time the app goes to the background (`false`) and each time it returns (`true`). Returns a function that stops this. */
export function onForeground(run: (isForeground: boolean) => unknown): () => void {
  if (typeof document === 'undefined') return () => {}
  const look = () => void run(!document.hidden)
  // biome-ignore lint/plugin: every other file calls the functions of this one
  document.addEventListener('visibilitychange', look)
  return () => document.removeEventListener('visibilitychange', look)
}

/** Calls `run` each time the app goes to the background. The system may end the app next, so unsaved work is saved here. */
export const whenAway = (run: () => unknown): (() => void) => onForeground((isForeground) => !isForeground && run())

/** Calls `run` each time the app returns from the background. `whenBack` (core/net) also runs when the network returns. */
export const whenReturned = (run: () => unknown): (() => void) => onForeground((isForeground) => isForeground && run())
