import { type City, cityById } from '#/core/text/cities'
import type { Profile } from './profileStore'

/** The city that the user shows on their profile. */
export const chosenCity = ({ place: { mode, cityId } }: Pick<Profile, 'place'>): City | undefined =>
  mode === 'manual' ? cityById(cityId) : undefined
