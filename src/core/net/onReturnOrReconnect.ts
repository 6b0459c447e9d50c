import { onForeground } from '#/lib/foreground'
import { onReconnect } from './reachability'

/** Calls `run` when the network or the user returns. Returns a function that stops this. */
export function onReturnOrReconnect(run: () => unknown): () => void {
  if (typeof document === 'undefined' || typeof addEventListener === 'undefined') return () => {}
  const back = () => {
    if (!document.hidden) void run()
  }
  addEventListener('online', back)
  const endings = [onReconnect(back), onForeground(run), () => removeEventListener('online', back)]
  return () => {
    for (const end of endings) end()
  }
}

/** Waits for this time, or until the network or the user returns. */
export const sleepUntilReconnect = (ms: number): Promise<void> =>
  new Promise((resolve) => {
    const end = () => {
      clearTimeout(timer)
      stop()
      resolve()
    }
    const timer = setTimeout(end, ms)
    const stop = onReturnOrReconnect(end)
  })
