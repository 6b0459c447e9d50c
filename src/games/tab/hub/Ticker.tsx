import { useEffect, useEffectEvent, useState } from 'react'
import { tickerLines } from './tickerLines'

interface TickerProps {
  lines: readonly string[]
  /** Rests while nobody looks. */
  live: boolean
  /** Before the first step, and between all, in ms. */
  delay?: number
  interval?: number
  /** Hears which line shows. */
  onLine?: (line: string) => unknown
}

/** One line in which several take turns. It says nothing to who doesn't see it: that would never end. */
export function Ticker({ lines, live, delay = 0, interval = 4000, onLine }: TickerProps) {
  const shown = tickerLines(lines)
  const text = shown.join('\n')
  const [step, setStep] = useState({ text, at: 0 })
  const at = step.text === text ? step.at % Math.max(1, shown.length) : 0
  const line = shown[at]

  useEffect(() => {
    if (!live || !text.includes('\n')) return
    const next = () => setStep((now) => ({ text, at: now.text === text ? now.at + 1 : 1 }))
    let timer: ReturnType<typeof setInterval>
    const first = setTimeout(() => {
      next()
      timer = setInterval(next, interval)
    }, delay + interval)
    return () => {
      clearTimeout(first)
      clearInterval(timer)
    }
  }, [text, live, delay, interval])

  const tell = useEffectEvent((now: string) => onLine?.(now))
  useEffect(() => {
    if (line !== undefined) tell(line)
  }, [line])

  if (line === undefined) return null
  return (
    <span aria-hidden="true" className="hub-ticker">
      <span style={{ transform: `translateY(-${at}lh)` }}>
        {shown.map((one, k) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a line may stand in two places
          <b key={k}>{one}</b>
        ))}
      </span>
    </span>
  )
}
