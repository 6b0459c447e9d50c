import { AdCard } from './AdCard'
import { AdDockBanner } from './AdDockBanner'
import { useAdSlot } from './creatives'

/** A place for an advertisement: what the server's configuration has for it, or nothing. */
export function AdSlot({ slot, className }: { slot: string; className?: string }) {
  const creative = useAdSlot(slot)
  if (creative?.kind === 'card') return <AdCard creative={creative} className={className} />
  return creative?.kind === 'banner' ? <AdDockBanner slot={slot} creative={creative} className={className} /> : null
}
