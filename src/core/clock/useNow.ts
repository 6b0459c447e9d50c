import { useEffect, useState } from 'react'
import { onVisibilityChange } from '#/lib/foreground'
import { HOUR, MINUTE, SECOND } from '#/lib/time'
import { onClockSet, serverNow } from './serverClock'
import { serverDayStart } from './serverDay'

/**
 * The server's time. Renders every `every` ms, aligned to full seconds or minutes, or with `until` to the time remaining, and for the last
 * time at `until`. It pauses while there is nothing to wait for (`false`, `null`) and while the page is hidden.
 */
export function useNow(every: number | false, until?: number | null): number {
  const [clock, setClock] = useState(() => ({ every, until, now: serverNow() }))
  if (clock.every !== every || !Object.is(clock.until, until)) setClock({ every, until, now: every ? serverNow() : clock.now })
  useEffect(() => {
    if (!every || until === null) return
    let timer: ReturnType<typeof setTimeout> | undefined
    const scheduleTick = () => {
      clearTimeout(timer)
      const now = serverNow()
      if (document.hidden || (until !== undefined && until <= now)) return
      // Computed anew each time, because an interval drifts and ignores clock corrections.
      timer = setTimeout(updateClock, Math.ceil(until === undefined ? every - (now % every) : (until - now) % every || every))
    }
    const updateClock = () => {
      setClock({ every, until, now: serverNow() })
      scheduleTick()
    }
    const handleVisibility = (isForeground: boolean) => (isForeground ? updateClock() : clearTimeout(timer))
    // The clock may have been corrected since the first render.
    setClock((last) => (Math.abs(serverNow() - last.now) < SECOND ? last : { every, until, now: serverNow() }))
    scheduleTick()
    const stop = onVisibilityChange(handleVisibility)
    const unhear = onClockSet(updateClock)
    return () => {
      clearTimeout(timer)
      stop()
      unhear()
    }
  }, [every, until])
  return clock.now
}

/** Updates every second while `active`. */
export const useServerNow = (active: boolean): number => useNow(active && SECOND)

/** Updates twice a minute until `end`, while `on`. */
export const useTickUntil = (end: number | null, on: boolean): number => useNow(on && MINUTE / 2, end)

/** Remaining seconds, rounded up. */
export function useSecondsUntil(end: number | null | undefined): number {
  const now = useNow(SECOND, end ?? null)
  return end ? Math.max(0, Math.ceil((end - now) / SECOND)) : 0
}

/** The start of the server's day, for everything that is counted by days. */
export const useServerDay = (): number => serverDayStart(useNow(HOUR / 2))

/**
 * The start of today on the phone, for dates on the screen. Checking every quarter of an hour is exact, because midnight falls on one in
 * every time zone.
 */
export const useToday = (): number => new Date(useNow(HOUR / 4)).setHours(0, 0, 0, 0)
