import { useEffect, useState } from 'react'
import { serverNow } from './serverClock'

const SECOND = 1000

/** The server's time, with every second of it that begins while `active`. */
export function useServerNow(active: boolean): number {
  const [now, setNow] = useState(serverNow)
  useEffect(() => {
    if (!active) return
    let timer: ReturnType<typeof setTimeout>
    // Set anew each time: an interval drifts away from the seconds, and from a clock that is corrected meanwhile.
    const wait = () => {
      timer = setTimeout(
        () => {
          setNow(serverNow())
          wait()
        },
        SECOND - (serverNow() % SECOND),
      )
    }
    wait()
    return () => clearTimeout(timer)
  }, [active])
  return now
}
