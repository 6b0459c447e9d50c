import { useEffect, useEffectEvent, useState } from 'react'
import { tickerLines } from './tickerLines'

interface TickerProps {
  lines: readonly string[]
  /** Whether the ticker is visible. It pauses otherwise. */
  live: boolean
  /** Time before the first change, and between changes, in ms. */
  delay?: number
  interval?: number
  /** Called with the visible line. */
  onLine?: (line: string) => unknown
}

/** Shows several lines in turn. Hidden from screen readers, because they would never stop announcing it. */
export function Ticker({ lines, live, delay = 0, interval = 4000, onLine }: TickerProps) {
  const shown = tickerLines(lines)
  const text = shown.join('\n')
  const [step, setStep] = useState({ text, at: 0 })
  const at = step.text === text ? step.at % Math.max(1, shown.length) : 0
  const line = shown[at]

  useEffect(() => {
    if (!live || !text.includes('\n')) return
    const showNextLine = () => setStep((now) => ({ text, at: now.text === text ? now.at + 1 : 1 }))
    let timer: ReturnType<typeof setInterval>
    const first = setTimeout(() => {
      showNextLine()
      timer = setInterval(showNextLine, interval)
    }, delay + interval)
    return () => {
      clearTimeout(first)
      clearInterval(timer)
    }
  }, [text, live, delay, interval])

  const reportLine = useEffectEvent((now: string) => onLine?.(now))
  useEffect(() => {
    if (line !== undefined) reportLine(line)
  }, [line])

  if (line === undefined) return null
  return (
    <span aria-hidden="true" className="hub-ticker">
      <span style={{ transform: `translateY(-${at}lh)` }}>
        {shown.map((text, k) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a line may be listed twice
          <b key={k}>{text}</b>
        ))}
      </span>
    </span>
  )
}
