import { useLayoutEffect, useState } from 'react'
import { serverMsUntil } from '#/core/net/serverClock'

const TENTHS_BELOW = 20_500

/** As finely as it is shown, so that nothing is drawn anew for less. */
const shown = (ms: number) => (ms < 20_000 ? Math.floor(ms / 100) * 100 : Math.ceil(ms / 1000) * 1000)

/** How long it is until a moment of the server's, in ms. It counts while there is one. */
export function useTimeLeft(deadline: number | null): number {
  const [left, setLeft] = useState(0)
  useLayoutEffect(() => {
    if (deadline === null) return
    let timer: ReturnType<typeof setTimeout>
    const tick = () => {
      const ms = serverMsUntil(deadline)
      setLeft(shown(ms))
      timer = setTimeout(tick, ms < TENTHS_BELOW ? 100 : 250)
    }
    tick()
    return () => clearTimeout(timer)
  }, [deadline])
  return left
}
