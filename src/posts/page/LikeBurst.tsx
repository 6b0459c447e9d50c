import { type CSSProperties, type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react'
import { getPerfMode } from '#/core/device/perfMode'
import { BURST_COMBO_MS, BURST_LIFE_MS, burstPalette, type HeartPop, makeHeartPop } from './heartPop'
import './likeBurst.css'

export interface Burst {
  /** Takes the position of the touch on the screen. Returns the number of bursts right before this one. */
  fire: (x: number, y: number) => number
}

const HEART =
  'M12 21.2 10.3 19.7C4.7 14.6 1.5 11.7 1.5 7.9c0-3 2.4-5.3 5.4-5.3 1.9 0 3.8.9 5.1 2.4 1.3-1.5 3.2-2.4 5.1-2.4 3 0 5.4 2.3 5.4 5.3 0 3.8-3.2 6.7-8.8 11.8Z'
const STAR = 'M12 1c1 7 4 10 11 11-7 1-10 4-11 11-1-7-4-10-11-11 7-1 10-4 11-11Z'

/** The hearts that fly when a post is liked by a double tap. They ignore touches. */
export function LikeBurst({ blur, ref }: { blur?: string; ref: Ref<Burst> }) {
  const layer = useRef<HTMLDivElement>(null)
  const last = useRef({ level: 0, at: Number.NEGATIVE_INFINITY, key: 0 })
  const timers = useRef(new Set<ReturnType<typeof setTimeout>>())
  const [pops, setPops] = useState<readonly HeartPop[]>([])

  useImperativeHandle(ref, () => ({
    fire: (clientX, clientY) => {
      const box = layer.current!.getBoundingClientRect()
      const at = performance.now()
      const level = at - last.current.at < BURST_COMBO_MS ? last.current.level + 1 : 0
      const key = last.current.key + 1
      last.current = { level, at, key }
      const place = { x: clientX - box.left, y: clientY - box.top }
      const pop = makeHeartPop({ key, ...place, level, palette: burstPalette(blur), lite: getPerfMode() === 'lite' })
      setPops((now) => [...now, pop])
      const timer = setTimeout(() => {
        timers.current.delete(timer)
        setPops((now) => now.filter((pop) => pop.key !== key))
      }, BURST_LIFE_MS)
      timers.current.add(timer)
      return level
    },
  }))
  useEffect(() => {
    const running = timers.current
    return () => running.forEach(clearTimeout)
  }, [])

  return (
    <div ref={layer} aria-hidden="true" dir="ltr" className="pointer-events-none absolute inset-0 z-5 overflow-hidden">
      {pops.map(({ key, x, y, tilt, size, particles }) => (
        <span key={key} className="burst" style={{ left: x, top: y, '--tilt': `${tilt}deg`, '--size': `${size}px` } as CSSProperties}>
          <i className="burst-bloom" />
          <i className="burst-ring" />
          <i className="burst-wave" />
          {particles.map(({ dx, dy, turn, delay, star, tint }, k) => (
            <svg
              // biome-ignore lint/suspicious/noArrayIndexKey: their order never changes
              key={k}
              aria-hidden="true"
              viewBox="0 0 24 24"
              className="burst-bit"
              width={star ? 18 : 26}
              height={star ? 18 : 26}
              style={
                { color: tint, animationDelay: `${delay}ms`, '--dx': `${dx}px`, '--dy': `${dy}px`, '--turn': `${turn}deg` } as CSSProperties
              }
            >
              <path fill="currentColor" d={star ? STAR : HEART} />
            </svg>
          ))}
          <svg aria-hidden="true" viewBox="0 0 24 24" className="burst-heart">
            <defs>
              <linearGradient id={`burst${key}`} x1="0.1" y1="0" x2="0.9" y2="1">
                <stop stopColor="#ff9db2" />
                <stop offset="0.45" stopColor="#fb4f74" />
                <stop offset="1" stopColor="#d21d48" />
              </linearGradient>
            </defs>
            <path fill={`url(#burst${key})`} d={HEART} />
            <path d="M5 7.2C5.3 5.8 6.3 5 7.7 5" fill="none" stroke="white" strokeWidth="1.3" strokeLinecap="round" opacity="0.65" />
          </svg>
        </span>
      ))}
    </div>
  )
}
