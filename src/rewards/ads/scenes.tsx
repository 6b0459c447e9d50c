import type { ReactNode } from 'react'
import { cn } from '#/ui/kit/cn'
import { ART_BOX, WHEEL_CENTER, wheelGlows, wheelSlices } from './promoScenes'

/** Fills its container. */
export const Scene = ({ className, children }: { className?: string; children: ReactNode }) => (
  <svg viewBox={ART_BOX} preserveAspectRatio="xMidYMid slice" aria-hidden="true" className={cn('absolute inset-0 size-full', className)}>
    {children}
  </svg>
)

/** A small prize wheel. */
export const WheelArt = ({ className }: { className?: string }) => {
  const [x, y] = WHEEL_CENTER
  return (
    <Scene className={cn('mirror text-gold-metal', className)}>
      {wheelGlows.map(({ path, opacity }) => (
        <path key={path} d={path} fill="none" stroke="currentColor" strokeWidth="6" strokeLinecap="round" opacity={opacity} />
      ))}
      <circle cx={x} cy={y} r="47" fill="var(--kv-surface)" />
      <circle cx={x} cy={y} r="46" fill="none" stroke="currentColor" strokeWidth="2.5" />
      {wheelSlices.map(({ path, peg, ink }) => (
        <g key={path}>
          <path d={path} fill={ink} />
          <circle cx={peg[0]} cy={peg[1]} r="1.6" fill="currentColor" />
        </g>
      ))}
      <circle cx={x} cy={y} r="7" fill="var(--kv-surface)" />
      <circle cx={x} cy={y} r="6" fill="none" stroke="currentColor" strokeWidth="2" />
      <path d="M141.5 22h13L148 35z" fill="var(--kv-love)" />
    </Scene>
  )
}
