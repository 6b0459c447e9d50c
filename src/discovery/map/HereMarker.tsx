/*
 * Shows the user's own avatar with a halo and a rotated square as its tip, which points at the
 * place because markers are anchored at the bottom by default. It takes no touches, and its zIndex
 * of 6 puts it above person pins, which use 2 or 5.
 */
import { useMePerson } from '#/account/ownIdentity'
import { useT } from '#/core/i18n/hooks'
import type { LngLat } from '#/lib/geo'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { MapMarker } from './MapMarker'
import './map.css'

/** The user's own position. */
export function HereMarker({ at }: { at: LngLat }) {
  const t = useT()
  const me = useMePerson()
  return (
    <MapMarker at={at} interactive={false} zIndex={6}>
      <span role="img" aria-label={t('around.youAreHere')} className="relative block pb-2">
        <span className="pin-halo absolute inset-x-0 top-0 aspect-square" />
        <span className="absolute bottom-1 left-1/2 size-4 -translate-x-1/2 rotate-45 rounded-xs bg-brand" />
        <span className="relative block rounded-full p-0.75 shadow-glow-brand" style={{ background: 'var(--kv-cosmic)' }}>
          <PersonAvatar person={me} size="lg" className="block" />
        </span>
      </span>
    </MapMarker>
  )
}
