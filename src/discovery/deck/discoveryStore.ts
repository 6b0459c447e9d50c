import { create } from 'zustand'
import { useBootstrapStore } from '#/core/access/bootstrapStore'
import { useLocale, useT } from '#/core/i18n/hooks'
import { pick } from '#/core/i18n/translate'
import { persisted } from '#/core/storage/persistedStore'
import { cityById } from '#/core/text/cities'
import { cityCoords, DEFAULT_CENTER } from '#/core/text/cityCoords'
import { haversineKm, type LngLat } from '#/lib/geo'
import { fields, lngLat, object, oneOf, type Schema, string } from '#/lib/schema'
import type { Person } from '#/people/person'

/** Where the user looks for people. */
export type DiscoveryScope = { mode: 'country' } | { mode: 'city'; cityId: string } | { mode: 'nearby'; at: LngLat }

interface DiscoveryState {
  scope: DiscoveryScope
  setScope: (scope: DiscoveryScope) => void
}

const COUNTRY: DiscoveryScope = { mode: 'country' }
const NEARBY_KM = 50
const ZOOMS = { country: 4.6, city: 11.5, nearby: 13 }

const scopeSchema: Schema<DiscoveryScope> = (value) => {
  const { mode } = object({ mode: oneOf(['country', 'city', 'nearby']) })(value)
  if (mode === 'city') return { mode, ...object({ cityId: string })(value) }
  return mode === 'nearby' ? { mode, ...object({ at: lngLat })(value) } : { mode }
}

export const useDiscoveryStore = create<DiscoveryState>()(
  persisted((set) => ({ scope: COUNTRY, setScope: (scope) => set({ scope }) }), {
    name: 'kv.discovery',
    scope: 'user',
    version: 1,
    read: fields({ scope: scopeSchema }),
    // A position from an earlier run is outdated.
    onRehydrate: ({ scope, setScope }) => {
      if (scope.mode === 'nearby') setScope(COUNTRY)
    },
  }),
)

export const scopeZoom = ({ mode }: DiscoveryScope): number => ZOOMS[mode]

export function scopeCenter(scope: DiscoveryScope): LngLat {
  if (scope.mode === 'nearby') return scope.at
  return (scope.mode === 'city' && cityCoords(scope.cityId)) || DEFAULT_CENTER
}

/** Whether a person is in the scope. Only needed for sample people, because the server checks the others. */
export function inScope({ cityId, at }: Pick<Person, 'cityId' | 'at'>, scope: DiscoveryScope): boolean {
  if (scope.mode === 'city') return cityId === scope.cityId
  return scope.mode === 'country' || (!!at && haversineKm(at, scope.at) <= NEARBY_KM)
}

/** The city's id on the server. */
export function scopeCityId(scope: DiscoveryScope): number | null {
  if (scope.mode !== 'city') return null
  return useBootstrapStore.getState().data?.cities?.find(({ slug }) => slug === scope.cityId)?.id ?? null
}

export function useScopeLabel(scope: DiscoveryScope): string {
  const t = useT()
  const locale = useLocale()
  if (scope.mode === 'nearby') return t('discovery.nearby')
  const city = scope.mode === 'city' && cityById(scope.cityId)
  return city ? pick(city.name, locale) : t('discovery.country')
}
