import { useRef, useState } from 'react'

/**
 * Runs one operation at a time and ignores calls until it has finished, so that a double tap counts once. `running` is the key of the
 * current operation.
 */
export function useOneAtATime<Key>(): [running: Key | null, run: (key: Key, action: () => unknown) => Promise<void>] {
  const busy = useRef(false)
  const [running, setRunning] = useState<Key | null>(null)
  async function runAction(key: Key, action: () => unknown): Promise<void> {
    if (busy.current) return
    busy.current = true
    setRunning(key)
    const runAsync = async () => action()
    await runAsync().finally(() => {
      busy.current = false
      setRunning(null)
    })
  }
  return [running, runAction]
}
