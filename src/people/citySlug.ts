import { type Bootstrap, useBootstrapStore } from '#/core/access/bootstrapStore'

type ServerCities = NonNullable<Bootstrap['cities']>

const NONE: ServerCities = []
let read: ServerCities = NONE
let slugs = new Map<number, string>()

/** The gazetteer's id of a city, by the server's id. Cached, because a list needs it for every person. */
export function citySlug(id: number | null | undefined): string | undefined {
  const cities = useBootstrapStore.getState().data?.cities ?? NONE
  if (cities !== read) {
    slugs = new Map(cities.map((city) => [city.id, city.slug]))
    read = cities
  }
  return slugs.get(id ?? Number.NaN)
}

/** Whether the server has sent its list of cities. */
export const hasCities = (): boolean => !!useBootstrapStore.getState().data?.cities?.length

/** The server's id of a city in the gazetteer. */
export const serverCityId = (slug: string | null | undefined): number | undefined =>
  useBootstrapStore.getState().data?.cities?.find((city) => city.slug === slug)?.id
