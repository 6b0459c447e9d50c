/** Calls `run` each time the app goes to the background (`false`) and each time it returns (`true`). Returns a function that stops this. */
export function onForeground(run: (isForeground: boolean) => unknown): () => void {
  if (typeof document === 'undefined') return () => {}
  const look = () => void run(!document.hidden)
  document.addEventListener('visibilitychange', look)
  return () => document.removeEventListener('visibilitychange', look)
}

/** Calls `run` each time the app goes to the background: the user switched apps, locked the phone or took a call. The system may end the app next. */
export const whenAway = (run: () => unknown): (() => void) => onForeground((isForeground) => !isForeground && run())
