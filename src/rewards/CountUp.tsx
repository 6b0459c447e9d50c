import { useEffectEvent, useLayoutEffect, useRef } from 'react'
import { usePerfMode } from '#/core/device/perfMode'
import { useNum } from '#/ui/i18n/hooks'

/** A number that counts up to its value when it appears. */
export function CountUp({ to, ms = 320 }: { to: number; ms?: number }) {
  const num = useNum()
  const still = usePerfMode() === 'lite'
  const text = useRef<HTMLSpanElement>(null)
  const write = useEffectEvent((value: number) => {
    if (text.current) text.current.textContent = num(value)
  })
  useLayoutEffect(() => {
    if (still) return
    let frame = 0
    let from: number | undefined
    const step = (now: number) => {
      from ??= now
      const share = Math.min(1, (now - from) / ms)
      write(Math.round(to * share))
      if (share < 1) frame = requestAnimationFrame(step)
    }
    write(0)
    frame = requestAnimationFrame(step)
    return () => {
      cancelAnimationFrame(frame)
      write(to)
    }
  }, [to, ms, still])
  return (
    <span ref={text} className="tabular-nums">
      {num(to)}
    </span>
  )
}
