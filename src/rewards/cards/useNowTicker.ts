import { useEffect, useState } from 'react'
import { serverNow } from '#/core/net/serverClock'

/** The server's time, every second while it is asked for. */
export function useNowTicker(active: boolean): number {
  const [now, setNow] = useState(serverNow)
  useEffect(() => {
    if (!active) return
    const tick = () => setNow(serverNow())
    tick()
    const timer = setInterval(tick, 1000)
    return () => clearInterval(timer)
  }, [active])
  return now
}
