import { useEffect, useEffectEvent } from 'react'
import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import type { LngLat } from '#/lib/geo'
import { MapMarker } from '../map/MapMarker'
import './radar.css'

const SWEEP_MS = 2100

/** A radar beam that rotates while people are loading. */
export function RadarSweep({ at, onDone }: { at: LngLat; onDone: () => void }) {
  const still = usePrefersReducedMotion()
  const done = useEffectEvent(onDone)
  useEffect(() => {
    if (still) return done()
    const timer = setTimeout(() => done(), SWEEP_MS)
    return () => clearTimeout(timer)
  }, [still])
  if (still) return null
  return (
    <MapMarker at={at} anchor="center" interactive={false} zIndex={1}>
      <div aria-hidden="true" className="radar-sweep">
        <span className="radar-beam" />
        <span className="radar-beam" data-narrow />
        <SweepRing />
        <SweepRing delay={0.42} />
      </div>
    </MapMarker>
  )
}

const SweepRing = ({ delay = 0 }: { delay?: number }) => <span className="radar-ring" style={{ animationDelay: `${delay}s` }} />
