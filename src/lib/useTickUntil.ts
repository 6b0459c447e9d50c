import { useEffect, useState } from 'react'

const TICK_MS = 30_000

/** The phone's time, twice a minute for as long as something runs that ends at `end`. */
export function useTickUntil(end: number | null, on: boolean): number {
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    if (!on || !end || end <= Date.now()) return
    const tick = () => setNow(Date.now())
    tick()
    const timer = setInterval(tick, TICK_MS)
    return () => clearInterval(timer)
  }, [end, on])
  return now
}
