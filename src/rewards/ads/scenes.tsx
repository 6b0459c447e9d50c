import { type ReactNode, useId } from 'react'
import { cn } from '#/ui/kit/cn'
import { TONES, type Tone } from '#/ui/kit/tones'
import { ART_BOX, cityBlocks, LIGHT_CENTER, lightRays, lightSparkles, WHEEL_CENTER, wheelGlows, wheelSlices } from './promoScenes'

/** Fills its container. */
const Scene = ({ className, children }: { className?: string; children: ReactNode }) => (
  <svg viewBox={ART_BOX} preserveAspectRatio="xMidYMid slice" aria-hidden="true" className={cn('absolute inset-0 size-full', className)}>
    {children}
  </svg>
)

interface SceneProps {
  tone?: Tone
  className?: string
}

/** A burst of light. */
export function LightArt({ tone = 'brand', className }: SceneProps) {
  const fade = useId()
  const [x, y] = LIGHT_CENTER
  return (
    <Scene className={cn(TONES[tone], 'mirror text-tone', className)}>
      <radialGradient id={fade} gradientUnits="userSpaceOnUse" cx={x} cy={y} r="144">
        <stop stopColor="currentColor" />
        <stop offset="0.55" stopColor="currentColor" stopOpacity="0.55" />
        <stop offset="1" stopColor="currentColor" stopOpacity="0" />
      </radialGradient>
      {lightRays.map(({ path, opacity }) => (
        <path key={path} d={path} opacity={opacity} fill={`url(#${fade})`} />
      ))}
      <g transform={`translate(${x} ${y})`} stroke="currentColor" fill="none">
        <ellipse rx="54" ry="17" opacity="0.2" />
        <ellipse rx="38" ry="12" opacity="0.32" />
        <ellipse rx="22" ry="7" fill="currentColor" stroke="none" opacity="0.3" />
      </g>
      {lightSparkles.map(({ path, opacity }) => (
        <path key={path} d={path} opacity={opacity} fill="currentColor" />
      ))}
    </Scene>
  )
}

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

const MAP_INKS = {
  park: 'var(--kv-map-park, #bfe3c4)',
  water: 'var(--kv-map-water, #a9cdf2)',
  building: 'var(--kv-map-building, #e4e1f3)',
}

/** A city from above, in the colours of the map. */
export const CityArt = ({ className }: { className?: string }) => (
  <Scene className={className}>
    <path d="M0 0h200v150H0z" fill="var(--kv-map-road, #f5f4fc)" />
    <g transform="rotate(-13 100 75)" fill="none" strokeLinecap="round">
      {cityBlocks.map(({ kind, ...box }) => (
        <rect key={`${box.x} ${box.y}`} {...box} rx="3" fill={MAP_INKS[kind]} />
      ))}
      <g stroke="var(--kv-map-road-main, #fff)">
        <path d="M-60 46 260 30" strokeWidth="9" />
        <path d="M58-60 92 210" strokeWidth="7" />
      </g>
      <path d="M-60 128C40 112 70 148 120 122S190 96 260 108" stroke={MAP_INKS.water} strokeWidth="13" />
    </g>
  </Scene>
)
