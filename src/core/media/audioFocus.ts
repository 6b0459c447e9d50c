let stopCurrent: (() => void) | null = null

/** Only one thing plays or records at a time: starting one stops the previous one. */
export function requestAudioFocus(stop: () => void): void {
  const before = stopCurrent
  stopCurrent = stop
  if (before !== stop) before?.()
}
