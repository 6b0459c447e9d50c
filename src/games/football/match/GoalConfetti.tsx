import { type CSSProperties, useState } from 'react'
import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { getPerfMode } from '#/core/device/perfMode'
import './match.css'

interface GoalConfettiProps {
  /** A CSS colour. */
  color: string
  /** Starting point in percent of the parent, and direction in degrees. */
  from: { x: number; y: number; toward: number; spread: number }
  count?: number
  flash?: boolean
}

const DEGREE = Math.PI / 180

function makePieces({ color, from, count = 52 }: GoalConfettiProps) {
  const colors = [color, color, 'var(--kv-on-brand)', 'var(--kv-brand)']
  const random = Math.random
  return Array.from({ length: getPerfMode() === 'lite' ? Math.ceil(count / 2) : count }, (_, n) => {
    const angle = (from.toward + (2 * random() - 1) * from.spread) * DEGREE
    const distance = 110 + 240 * random()
    const style = {
      '--x': `${Math.round(Math.cos(angle) * distance)}px`,
      '--y': `${Math.round(Math.sin(angle) * distance + 40 * random())}px`,
      '--turn': `${Math.round((2 * random() - 1) * 540)}deg`,
      '--size': `${Math.round(6 + 7 * random())}px`,
      animationDelay: `${Math.round(120 * random())}ms`,
      animationDuration: `${Math.round(750 + 350 * random())}ms`,
      background: colors[n % colors.length],
    } as CSSProperties
    return { n, style }
  })
}

/** A burst of confetti. */
export function GoalConfetti(props: GoalConfettiProps) {
  const { color, from, flash = true } = props
  const still = usePrefersReducedMotion()
  const [pieces] = useState(() => makePieces(props))
  if (still) return null
  const place = { left: `${from.x}%`, top: `${from.y}%` }
  return (
    <span aria-hidden="true" className="fm-confetti">
      {flash && (
        <span className="fm-glow" style={{ background: `radial-gradient(circle at ${from.x}% ${from.y}%, ${color}, transparent 62%)` }} />
      )}
      {pieces.map(({ n, style }) => (
        <i key={n} style={{ ...style, ...place }} />
      ))}
    </span>
  )
}
