import { type CSSProperties, useEffect, useRef } from 'react'
import './RimBeam.css'

/** Light that runs along the edges of a card while the card is visible. */
export function RimBeam({ lap }: { lap?: number }) {
  const beam = useRef<HTMLSpanElement>(null)
  useEffect(() => {
    if (typeof IntersectionObserver === 'undefined') return
    const seen = new IntersectionObserver(([entry]) => entry?.target.toggleAttribute('data-run', entry.isIntersecting))
    seen.observe(beam.current!)
    return () => seen.disconnect()
  }, [])
  return (
    <span ref={beam} aria-hidden="true" className="rim-beam" style={lap ? ({ '--lap': `${lap}ms` } as CSSProperties) : undefined}>
      <i />
      <i />
      <i />
      <i />
    </span>
  )
}
