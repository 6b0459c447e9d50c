import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { persisted } from '#/core/storage/persistedStore'
import { fieldsOf, listOf, numberOf, textOf } from '#/lib/readFields'
import { fields, nullable, number } from '#/lib/schema'

/** The server's configuration, loaded at every start. Contains only the fields that the app reads. */
export interface Bootstrap {
  levers?: Record<string, unknown>
  cities?: { id: number; slug: string }[]
  must_update?: boolean
  access?: unknown
  version?: { build?: number; latest?: string; min_build?: number; changelog?: unknown; download_url?: string }
  bundle?: { id?: string; url?: string; sha256?: string; size?: number; min_native?: number; mode?: string } | null
  bundles_retired?: string[]
}

/** Invalid fields count as missing, and invalid list entries are skipped, because a stored invalid value would break every later start. */
export function parseBootstrap(value: unknown): Bootstrap {
  const { levers, cities, must_update, access, version, bundle, bundles_retired } = fieldsOf(value)
  return {
    levers: fieldsOf(levers),
    cities:
      listOf(cities, ({ id, slug }) => {
        const [number, name] = [numberOf(id), textOf(slug)]
        return number === null || !name ? null : { id: number, slug: name }
      }) ?? undefined,
    must_update: must_update === true,
    access,
    version: fieldsOf(version),
    bundle: bundle ? fieldsOf(bundle) : null,
    bundles_retired: listOf<string>(bundles_retired, 'string') ?? undefined,
  }
}

interface BootstrapState {
  data: Bootstrap | null
  fetchedAt: number | null
  mustUpdate: boolean
  set: (data: Bootstrap) => void
}

export const useBootstrapStore = create<BootstrapState>()(
  persisted(
    (set, get) => ({
      data: null,
      fetchedAt: null,
      mustUpdate: false,
      set: (data) => {
        // Without the list, no chosen city could be shown or sent.
        const { cities = get().data?.cities } = data
        set({ data: { ...data, cities }, fetchedAt: serverNow(), mustUpdate: data.must_update === true })
      },
    }),
    {
      name: 'kv.bootstrap',
      version: 1,
      scope: 'phone',
      isCache: true,
      read: fields({ data: (data) => (data ? parseBootstrap(data) : null), fetchedAt: nullable(number) }),
    },
  ),
)

function parseWholeNumber(value: unknown, fallback: number, floor: number): number {
  if (typeof value !== 'number' && (typeof value !== 'string' || !value.trim())) return fallback
  const number = Number(value)
  return Number.isInteger(number) && number >= floor ? number : fallback
}

/** A remote setting: an integer of at least `floor`, else the default. */
export const getLever = (key: string, fallback: number, floor = 0): number =>
  parseWholeNumber(useBootstrapStore.getState().data?.levers?.[key], fallback, floor)

export const useLever = (key: string, fallback: number, floor = 0): number =>
  useBootstrapStore(({ data }) => parseWholeNumber(data?.levers?.[key], fallback, floor))

export const useLeverFlag = (key: string, fallback: boolean): boolean =>
  useBootstrapStore(({ data }) => {
    const value = data?.levers?.[key]
    return typeof value === 'boolean' ? value : fallback
  })
