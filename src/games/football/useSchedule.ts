import { useEffect, useState } from 'react'

/** Runs a callback after this time, unless the component has unmounted. */
export type Schedule = (run: () => void, ms: number) => void

export function useSchedule(): Schedule {
  const [timers] = useState(() => new Set<ReturnType<typeof setTimeout>>())
  useEffect(
    () => () => {
      for (const timer of timers) clearTimeout(timer)
      timers.clear()
    },
    [timers],
  )
  return (run, ms) => {
    const timer = setTimeout(() => {
      timers.delete(timer)
      run()
    }, ms)
    timers.add(timer)
  }
}
