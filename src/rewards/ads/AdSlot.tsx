import { useRef } from 'react'
import { AdCard } from './AdCard'
import { AdDockBanner } from './AdDockBanner'
import { useAdSlot } from './creatives'

/** An ad slot. Shows what the server's configuration contains for it, or nothing. */
export function AdSlot({ slot, className }: { slot: string; className?: string }) {
  const box = useRef<HTMLButtonElement & HTMLDivElement>(null)
  const creative = useAdSlot(slot, box)
  if (creative?.kind === 'card') return <AdCard ref={box} creative={creative} className={className} />
  return creative?.kind === 'banner' ? <AdDockBanner ref={box} slot={slot} creative={creative} className={className} /> : null
}
