import { create } from 'zustand'
import { kept } from '#/lib/keptStore'
import { fieldsOf, listOf, numberOf, textOf } from '#/lib/readFields'
import { number, orNull, shaped } from '#/lib/shapes'
import { serverNow } from './serverClock'

/** How the server describes itself at every start. Only what some part of the app reads is named. */
export interface Bootstrap {
  levers?: Record<string, unknown>
  cities?: { id: number; slug: string }[]
  must_update?: boolean
  access?: unknown
  version?: { build?: number; latest?: string; min_build?: number; changelog?: unknown; download_url?: string }
  bundle?: { id?: string; url?: string; sha256?: string; size?: number; min_native?: number; mode?: string } | null
  bundles_retired?: string[]
}

/** An odd field counts as missing, and an odd entry of a list is left out: what is kept of it would stop every later start. */
export function readBootstrap(value: unknown): Bootstrap {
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
    bundle: bundle === fieldsOf(bundle) ? fieldsOf(bundle) : null,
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
  kept(
    (set) => ({
      data: null,
      fetchedAt: null,
      mustUpdate: false,
      set: (data) => set({ data, fetchedAt: serverNow(), mustUpdate: data.must_update === true }),
    }),
    {
      name: 'kv.bootstrap',
      version: 1,
      whose: 'phone',
      spare: true,
      read: shaped({ data: (data) => (data ? readBootstrap(data) : null), fetchedAt: orNull(number) }),
    },
  ),
)

function wholeFrom(value: unknown, usual: number, floor: number): number {
  if (typeof value !== 'number' && (typeof value !== 'string' || !value.trim())) return usual
  const number = Number(value)
  return Number.isInteger(number) && number >= floor ? number : usual
}

/** A remote setting: a whole number at or above the floor, else the built-in one. */
export const getLever = (key: string, usual: number, floor = 0): number =>
  wholeFrom(useBootstrapStore.getState().data?.levers?.[key], usual, floor)

export const useLever = (key: string, usual: number, floor = 0): number =>
  useBootstrapStore(({ data }) => wholeFrom(data?.levers?.[key], usual, floor))

export const useLeverFlag = (key: string, usual: boolean): boolean =>
  useBootstrapStore(({ data }) => {
    const value = data?.levers?.[key]
    return typeof value === 'boolean' ? value : usual
  })
