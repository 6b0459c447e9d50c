import { Ellipsis, Heart, MapPin } from 'lucide-react'
import type { ReactNode } from 'react'
import { haptic } from '#/core/device/haptics'
import { useList, useNum, usePercent, usePick, useT } from '#/core/i18n/hooks'
import { useDistanceText } from '#/core/text/distance'
import { isolate } from '#/core/text/isolate'
import { langAndDir } from '#/core/text/langAndDir'
import type { Person } from '#/people/person'
import { PersonName } from '#/ui/identity/PersonName'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'

/** How well the person matches the user, in percent. */
export function MatchChip({ person: { match } }: { person: Person }) {
  const t = useT()
  const percent = usePercent()
  return (
    <span className="match-chip">
      <Heart size={13} fill="currentColor" aria-hidden="true" />
      {isolate(percent(match))} {t('around.match')}
    </span>
  )
}

const PhotoChip = ({ children }: { children: ReactNode }) => <span className="photo-chip">{children}</span>

export function OnlineChip() {
  const t = useT()
  return (
    <PhotoChip>
      <i className="online-dot" />
      {t('around.online')}
    </PhotoChip>
  )
}

interface CardInfoProps {
  person: Person
  km: number | null
  /** The keyboard can only reach buttons on the top card. */
  top: boolean
  onMore: (person: Person) => void
}

/** The person's name and details, over the photo. */
export function CardInfo({ person, km, top, onMore }: CardInfoProps) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const list = useList()
  const distance = useDistanceText()
  const bio = person.bio.trim()
  const place = [km !== null && distance(km), list([pick(person.city), person.area && pick(person.area)])].filter(Boolean).join(' · ')
  return (
    <>
      <PlainButton
        tabIndex={top ? undefined : -1}
        aria-label={t('around.more')}
        className="card-more hit over-photo absolute! end-3.5 top-3.5 grid size-10 place-items-center rounded-full transition-transform duration-150 ease-kv active:scale-90"
        onClick={(event) => {
          event.stopPropagation()
          haptic('select')
          onMore(person)
        }}
      >
        <Ellipsis size={20} aria-hidden="true" />
      </PlainButton>
      <div data-theme="dark" className="card-info">
        {/* A long name takes the whole line. The match chip then moves above it, or is hidden on low screens. */}
        <div className="card-heading">
          {/* A tap bubbles up to the card, which opens the person. */}
          <PlainButton tabIndex={top ? undefined : -1} className="flex min-w-0 max-w-full">
            <PersonName person={person} crown={22} className="card-name">
              {person.age > 0 && <span className="font-normal opacity-92">{num(person.age)}</span>}
            </PersonName>
          </PlainButton>
          {person.match > 0 && (
            <span className="card-match">
              <MatchChip person={person} />
            </span>
          )}
        </div>
        {bio && (
          <p {...langAndDir(bio)} className="body truncate opacity-94">
            {bio}
          </p>
        )}
        {(person.online || place) && (
          <div className="mt-2 flex gap-1.5">
            {person.online && <OnlineChip />}
            {place && (
              <PhotoChip>
                <MapPin size={13} aria-hidden="true" className="shrink-0" />
                <span className="truncate">{place}</span>
              </PhotoChip>
            )}
          </div>
        )}
      </div>
    </>
  )
}
