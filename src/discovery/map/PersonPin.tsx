/*
 * Shows a person on the map as a pin with their photo and a name chip. `PersonPin` settles the
 * place, the touches and the accessible name, and `PinLook` draws what is seen. With `onSelect`
 * the pin is a button that tells whether it is pressed, otherwise an image with the same label. A
 * selected pin is larger, lies above the others and also shows the distance.
 */
import { useNum, useT } from '#/core/i18n/hooks'
import { langAndDir } from '#/core/text/langAndDir'
import type { LngLat } from '#/lib/geo'
import type { Person } from '#/people/person'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { MapMarker } from './MapMarker'
import { MapPin } from './MapPin'
import { pinPhotoSize } from './pinSize'

interface PersonPinProps {
  person: Person
  at: LngLat
  /** The distance as text. */
  distance?: string | null
  /**
   * Changes the look and the stacking, and is announced as the pressed state if the pin is a
   * button.
   */
  selected?: boolean
  /** Shows the name beside the pin, because something covers the map below it. */
  beside?: boolean
  /** With it, the pin is a button. */
  onSelect?: () => void
}

/** A person on the map, whose place is always approximate. */
export function PersonPin({ person, at, distance, selected = false, beside = false, onSelect }: PersonPinProps) {
  const t = useT()
  const name = person.name
  // Missing parts are dropped together with their dash. The label replaces the content for screen
  // readers, so it has to say itself that the place is approximate.
  const label = [name, distance, t('around.approx')].filter(Boolean).join(' — ')
  const look = <PinLook person={person} name={name} distance={distance} selected={selected} beside={beside} />
  return (
    <MapMarker at={at} anchor="center" interactive={!!onSelect} zIndex={selected ? 5 : 2}>
      {onSelect ? (
        <PlainButton aria-label={label} aria-pressed={selected} className="relative block" feel="select" onClick={onSelect}>
          {look}
        </PlainButton>
      ) : (
        <span role="img" aria-label={label} className="relative block">
          {look}
        </span>
      )}
    </MapMarker>
  )
}

/**
 * The name is passed separately, so that the label and the chip show the same text.
 */
interface PinLookProps extends Pick<PersonPinProps, 'person' | 'distance'> {
  name: string
  selected: boolean
  beside: boolean
}

/**
 * Below the pin, the chip also gives the age, unless that is 0. Beside it, the age is left out and
 * the width is limited, so a long name is cut off. The chips are positioned absolutely and don't
 * count towards the marker's box, whose centre lies at the place.
 */
function PinLook({ person, name, distance, selected, beside }: PinLookProps) {
  const num = useNum()
  // The height follows in `MapPin`: 78.08 px when selected, otherwise 53.68 px.
  const px = selected ? 64 : 44
  const plain = 'bg-surface text-ink shadow-elev-1'
  const chip = 'tiny block rounded-full px-2.5 py-0.5 whitespace-nowrap'
  return (
    <>
      {!selected && <span className="pin-halo absolute -inset-x-1 -top-1" style={{ height: px + 8 }} />}
      <MapPin px={px} ring={selected ? 'var(--kv-brand)' : undefined} className="pointer-events-none">
        <PersonAvatar person={person} size={pinPhotoSize(px)} />
      </MapPin>
      <span
        className={cn(
          'absolute grid gap-1',
          beside ? 'start-full top-3 ms-1' : 'top-full left-1/2 mt-1 -translate-x-1/2 justify-items-center',
        )}
      >
        <span
          className={cn(
            chip,
            selected ? 'bg-brand text-on-brand shadow-glow-brand' : plain,
            beside && 'flex max-w-[calc(50vw-108px)] max-[439px]:max-w-[calc(50vw-76px)]',
          )}
        >
          <bdi {...langAndDir(name)} className="truncate font-bold">
            {name}
          </bdi>
          {!beside && person.age > 0 && <span className={cn('ms-1', !selected && 'text-ink-muted')}>{num(person.age)}</span>}
        </span>
        {selected && distance && <span className={cn(chip, plain)}>{distance}</span>}
      </span>
    </>
  )
}
