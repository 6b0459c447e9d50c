import { useEffect, useEffectEvent, useState } from 'react'
import { serverMsUntil, serverNow } from '#/core/net/serverClock'
import { useWalletStore } from '#/rewards/walletStore'
import { useDigits, useNum, useT } from '#/ui/i18n/hooks'
import { boostMinutesLeft } from './boostTime'

const SECOND = 1000
const MINUTE = 60_000
/** From here on seconds count. */
export const LAST_STRETCH = 10 * MINUTE

/** `beat` runs now and after as many ms as it gives, until it gives null. It rests while the page is hidden, and runs when that shows again. */
export function useBeat(beat: () => number | null, key: unknown): void {
  const run = useEffectEvent(beat)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another key begins anew
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined
    function next(): void {
      clearTimeout(timer)
      if (document.hidden) return
      const wait = run()
      if (wait !== null) timer = setTimeout(next, wait)
    }
    next()
    document.addEventListener('visibilitychange', next)
    return () => {
      clearTimeout(timer)
      document.removeEventListener('visibilitychange', next)
    }
  }, [key])
}

/** Until just after the next full unit. */
const untilNext = (left: number, unit: number, after: number) => (left % unit || unit) + after

/** Milliseconds until then, by the server's clock: drawn again with every minute, in the end with every second. */
export function useCountdownMs(end: number): number {
  const [left, setLeft] = useState(() => serverMsUntil(end))
  useBeat(() => {
    const now = serverMsUntil(end)
    setLeft(now)
    if (!now) return null
    return now <= LAST_STRETCH ? untilNext(now, SECOND, 20) : untilNext(now, MINUTE, 250)
  }, end)
  return left
}

/** "9:59", "45m", "1h 30m". */
export function useCountdownText(): (ms: number) => string {
  const t = useT()
  const num = useNum()
  const digits = useDigits()
  return (ms) => {
    if (ms <= LAST_STRETCH) {
      const seconds = Math.ceil(ms / SECOND)
      return `${digits(Math.floor(seconds / 60))}:${digits(seconds % 60).padStart(2, digits(0))}`
    }
    const minutes = Math.ceil(ms / MINUTE)
    const rest = minutes % 60
    if (minutes < 60) return t('boost.badge.min', { n: num(minutes) })
    const hours = t('boost.badge.hour', { n: num(Math.floor(minutes / 60)) })
    return rest ? `${hours} ${t('boost.badge.min', { n: num(rest) })}` : hours
  }
}

/** Whole minutes left of the own boost. */
export function useBoostMinutesLeft(): number {
  const end = useWalletStore((wallet) => wallet.boostUntil)
  const [left, setLeft] = useState(() => boostMinutesLeft(end))
  useBeat(() => {
    setLeft(boostMinutesLeft(end))
    return end !== null && end > serverNow() ? untilNext(end - serverNow(), MINUTE, 250) : null
  }, end)
  return left
}
