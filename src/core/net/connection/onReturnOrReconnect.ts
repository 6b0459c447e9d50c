import { onForeground } from '#/lib/foreground'
import { onReconnect } from './reachability'

/** Calls `run` when the network or the user returns. Returns a function that stops this. */
export function onReturnOrReconnect(run: () => unknown): () => void {
  if (typeof document === 'undefined' || typeof addEventListener === 'undefined') return () => {}
  const runInForeground = () => {
    if (!document.hidden) void run()
  }
  addEventListener('online', runInForeground)
  const endings = [onReconnect(runInForeground), onForeground(run), () => removeEventListener('online', runInForeground)]
  return () => {
    for (const end of endings) end()
  }
}

/** Waits for this time, or until the network or the user returns. */
export const sleepUntilReconnect = (ms: number): Promise<void> =>
  new Promise((resolve) => {
    const finishSleep = () => {
      clearTimeout(timer)
      stop()
      resolve()
    }
    const timer = setTimeout(finishSleep, ms)
    const stop = onReturnOrReconnect(finishSleep)
  })
