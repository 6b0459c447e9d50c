import { useRef, useState } from 'react'

/** Runs a deed, and none that is asked for meanwhile: two quick taps are one. Says which runs, by the key that it was given. */
export function useOneAtATime<Key>(): [running: Key | null, run: (key: Key, deed: () => unknown) => Promise<void>] {
  const busy = useRef(false)
  const [running, setRunning] = useState<Key | null>(null)
  async function run(key: Key, deed: () => unknown): Promise<void> {
    if (busy.current) return
    busy.current = true
    setRunning(key)
    const act = async () => deed()
    await act().finally(() => {
      busy.current = false
      setRunning(null)
    })
  }
  return [running, run]
}
