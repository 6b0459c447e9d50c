let stopCurrent: (() => void) | null = null

/** Only one thing sounds, or listens, at a time: whoever begins ends what was there before. */
export function takeSoundTurn(stop: () => void): void {
  const before = stopCurrent
  stopCurrent = stop
  if (before !== stop) before?.()
}
