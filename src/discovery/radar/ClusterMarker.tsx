/*
 * Draws a group as a single button on the map, with a few faces and the total number. It doesn't
 * move the map itself: a tap only calls `onZoomIn`.
 */
import { useNum, useT } from '#/core/i18n/hooks'
import type { LngLat } from '#/lib/geo'
import type { Person } from '#/people/person'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { MapMarker } from '../map/MapMarker'

interface ClusterMarkerProps {
  at: LngLat
  /**
   * The order matters, because only the first three get a face. The number counts them all: twelve
   * people give three faces and a 12.
   */
  people: readonly Person[]
  onZoomIn: () => void
}

/** A group of people whose pins would overlap at this zoom. */
export function ClusterMarker({ at, people, onZoomIn }: ClusterMarkerProps) {
  const t = useT()
  const num = useNum()
  // The second and third face each slide 8 px over the one before. The margin is at the inline
  // start, so this also works in right-to-left languages.
  return (
    <MapMarker at={at} anchor="center">
      <PlainButton
        aria-label={t('radar.here', { n: num(people.length) })}
        className="hit flex h-9 items-center rounded-full bg-glass px-1.5 shadow-elev-2 backdrop-blur-sm"
        feel="select"
        onClick={onZoomIn}
      >
        {people.slice(0, 3).map((person, i) => (
          <span key={person.id} className="rounded-full ring-2 ring-surface" style={{ marginInlineStart: i ? -8 : 0 }}>
            <PersonAvatar person={person} size="xs" className="block" />
          </span>
        ))}
        <b className="small px-1.5 text-ink">{num(people.length)}</b>
      </PlainButton>
    </MapMarker>
  )
}
