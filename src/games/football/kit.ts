import type { TerraceStyle } from '#/core/sound/crowd'
import { fieldsOf } from '#/lib/readFields'
import { FOOTBALL_CATALOGUE, FOOTBALL_DEFAULTS, FOOTBALL_KINDS, type FootballKind, type FootballKit } from './kitCatalogue'

export const isKitItem = (kind: FootballKind, id: unknown): id is string => FOOTBALL_CATALOGUE[kind].includes(id as string)

export const isClub = (id: unknown): id is string => isKitItem('club', id)

/** Replaces items that don't exist by the free one. */
export function normalizeKit(sent?: unknown): FootballKit {
  const worn = fieldsOf(sent)
  const kit = { ...FOOTBALL_DEFAULTS }
  for (const kind of FOOTBALL_KINDS) {
    const id = worn[kind]
    if (isKitItem(kind, id)) kit[kind] = id
  }
  return kit
}

/** The crowd's rhythm for the sound engine. */
export const normalizeCrowd = (id: unknown): TerraceStyle => (isKitItem('crowd', id) ? (id as TerraceStyle) : 'home')

export const kitLabelKey = (kind: FootballKind, id: string): string => `football.kit.${kind}.${id}`

export const ownsKitItem = (owned: Partial<Record<FootballKind, string[]>>, kind: FootballKind, id: string, free: boolean): boolean =>
  free || (owned[kind]?.includes(id) ?? false)
