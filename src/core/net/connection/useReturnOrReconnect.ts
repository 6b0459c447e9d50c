import { useEffectEvent, useLayoutEffect } from 'react'
import { onReturnOrReconnect } from './onReturnOrReconnect'

/**
 * While `waits`, calls `run` when the network or the user returns. For what isn't read by the component itself, such as a picture that the
 * browser couldn't load. For everything else, `useLoad` does this.
 */
export function useReturnOrReconnect(waits: boolean, run: () => unknown): void {
  const back = useEffectEvent(run)
  // A layout effect, so that the listener exists as soon as the error shows. The connection may return in the next moment.
  useLayoutEffect(() => (waits ? onReturnOrReconnect(() => back()) : undefined), [waits])
}
