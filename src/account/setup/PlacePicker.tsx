import { useBootstrapStore } from '#/core/access/bootstrapStore'
import { allCities } from '#/core/text/cities'
import { useProfileStore } from '../profileStore'
import { CityPicker } from './CityPicker'

/** Chooses the city that others see. */
export function PlacePicker({ open, onClose }: { open: boolean; onClose: () => void }) {
  const setPlace = useProfileStore((profile) => profile.setPlace)
  // Others wouldn't see a city that the server doesn't know. Offline, a new guest's phone may not have its list yet.
  const slugs = useBootstrapStore(({ data }) => data?.cities)?.map(({ slug }) => slug)
  const known = slugs?.length ? new Set(slugs) : null
  return (
    <CityPicker
      open={open}
      onClose={onClose}
      cities={known ? allCities().filter(({ id }) => known.has(id)) : undefined}
      onPick={({ id }) => {
        setPlace({ mode: 'manual', cityId: id })
        onClose()
      }}
    />
  )
}
