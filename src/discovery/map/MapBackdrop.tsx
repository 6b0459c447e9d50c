import { cn } from '#/ui/kit/cn'
import { MapPlaceholderArt } from './MapPlaceholderArt'

/** A drawing of a city that covers the map until it is ready. */
export const MapBackdrop = ({ ready }: { ready: boolean }) => (
  <div className={cn('pointer-events-none absolute inset-0 transition-opacity duration-500 ease-kv', ready && 'opacity-0')}>
    <MapPlaceholderArt />
  </div>
)
