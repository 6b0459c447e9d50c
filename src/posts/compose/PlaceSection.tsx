import { MapPin } from 'lucide-react'
import { useState } from 'react'
import { CityPicker } from '#/account/setup/CityPicker'
import { useBootstrapStore } from '#/core/access/bootstrapStore'
import { usePick, useT } from '#/core/i18n/hooks'
import type { Bilingual } from '#/core/i18n/locale'
import { allCities, type City } from '#/core/text/cities'
import { serverCityId } from '#/people/citySlug'
import { Switch } from '#/ui/kit/buttons/Switch'
import { ListRow } from '#/ui/kit/lists/ListRow'

interface PlaceSectionProps {
  place: Bilingual | undefined
  /** Null: the post has no place. */
  onCity: (city: City | null) => void
}

/** The city of a post. A tap on the row changes it, and the switch removes it. */
export function PlaceSection({ place, onCity }: PlaceSectionProps) {
  const t = useT()
  const pick = usePick()
  const [open, setOpen] = useState(false)
  // Leaves out cities that the server doesn't know. They would be shown here, but not published. Offline, new guests don't have its list yet.
  const known = useBootstrapStore(({ data }) => data?.cities)
  const cities = known && allCities().filter(({ id }) => serverCityId(id))
  return (
    <>
      <ListRow
        icon={<MapPin size={19} />}
        tone="info"
        title={t('compose.place')}
        hint={place ? pick(place) : t('compose.place.sub')}
        trailing={<Switch label={t('compose.place')} checked={!!place} onChange={(on) => (on ? setOpen(true) : onCity(null))} />}
        onClick={() => setOpen(true)}
      />
      <CityPicker
        open={open}
        title={t('compose.place')}
        cities={cities}
        onClose={() => setOpen(false)}
        onPick={(city) => {
          onCity(city)
          setOpen(false)
        }}
      />
    </>
  )
}
