import { useSyncExternalStore } from 'react'

function subscribe(listener: () => void): () => void {
  addEventListener('online', listener)
  addEventListener('offline', listener)
  return () => {
    removeEventListener('online', listener)
    removeEventListener('offline', listener)
  }
}

/** Whether the phone has a network. Only a "no" is certain. */
export const useOnline = (): boolean => useSyncExternalStore(subscribe, () => navigator.onLine !== false)
