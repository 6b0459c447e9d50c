import { useEffect, useEffectEvent, useRef } from 'react'
import { haptic } from '#/core/device/haptics'
import { scrollBehavior } from '#/core/device/mediaQueries'
import { useLocale } from '#/core/i18n/hooks'
import { distanceBucket, useShortDistanceText } from '#/core/text/distance'
import { langAndDir } from '#/core/text/langAndDir'
import type { Person } from '#/people/person'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { Scroller } from '#/ui/kit/scrolling/Scroller'

export interface PickProps {
  people: readonly Person[]
  /** In km, by the person's id. */
  distances: ReadonlyMap<number, number>
  selectedId: number | null
  onSelect: (person: Person) => void
  /** The user has tapped the selected person again. */
  onOpen: (person: Person) => void
}

/** The first tap selects a person, the second opens their profile. */
export function pickPerson({ selectedId, onSelect, onOpen }: Pick<PickProps, 'selectedId' | 'onSelect' | 'onOpen'>, person: Person) {
  haptic('select')
  if (person.id === selectedId) onOpen(person)
  else onSelect(person)
}

export function PeopleStrip({ scrollToId = null, ...props }: PickProps & { scrollToId?: number | null }) {
  const { people, distances, selectedId } = props
  const locale = useLocale()
  const shortDistance = useShortDistanceText()
  const strip = useRef<HTMLDivElement>(null)
  const scrollToPerson = useEffectEvent((id: number) => {
    const item = strip.current?.children[people.findIndex((person) => person.id === id)]
    item?.scrollIntoView({ behavior: scrollBehavior(), inline: 'center', block: 'nearest' })
  })
  useEffect(() => {
    if (scrollToId !== null) scrollToPerson(scrollToId)
  }, [scrollToId])

  function placeOf(person: Person): string {
    const km = distances.get(person.id) ?? null
    const near = km !== null && distanceBucket(km) !== 'far'
    return (!near && person.city[locale]) || shortDistance(km)
  }
  return (
    <Scroller ref={strip} className="flex items-end">
      {people.map((person) => {
        const selected = person.id === selectedId
        const label = selected ? person.name : placeOf(person)
        return (
          <PlainButton
            key={person.id}
            data-person={person.id}
            aria-pressed={selected}
            aria-label={person.name}
            className="flex w-text-18 shrink-0 flex-col items-center gap-1"
            onClick={() => pickPerson(props, person)}
          >
            <span
              className={cn('rounded-full', selected ? 'p-0.75 shadow-glow-brand' : 'bg-line p-0.5')}
              style={selected ? { background: 'var(--kv-cosmic)' } : undefined}
            >
              <PersonAvatar person={person} size={selected ? 'lg' : 'md'} className="block" />
            </span>
            <span
              {...langAndDir(label)}
              className={cn('tiny w-full truncate px-1 text-center', selected ? 'font-bold text-ink' : 'text-ink-muted')}
            >
              {label}
            </span>
          </PlainButton>
        )
      })}
    </Scroller>
  )
}
