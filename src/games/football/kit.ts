import { FOOTBALL_CATALOGUE, FOOTBALL_DEFAULTS, FOOTBALL_KINDS, type FootballKind, type FootballKit } from './kitCatalogue'

export const isKitItem = (kind: FootballKind, id: unknown): id is string => FOOTBALL_CATALOGUE[kind].includes(id as string)

export const isClub = (id: unknown): id is string => isKitItem('club', id)

/** The worn items that exist; the free one for any other. */
export function normalizeKit(worn: Partial<FootballKit> = {}): FootballKit {
  const kit = { ...FOOTBALL_DEFAULTS }
  for (const kind of FOOTBALL_KINDS) if (isKitItem(kind, worn[kind])) kit[kind] = worn[kind]
  return kit
}

/** The stands' rhythms, which the sound engine plays too. */
export type CrowdStyle = 'home' | 'big' | 'clap' | 'horns'

export const normalizeCrowd = (id: unknown): CrowdStyle => (isKitItem('crowd', id) ? (id as CrowdStyle) : 'home')

export const kitLabelKey = (kind: FootballKind, id: string): string => `football.kit.${kind}.${id}`

export const ownsKitItem = (owned: Partial<Record<FootballKind, string[]>>, kind: FootballKind, id: string, free: boolean): boolean =>
  free || (owned[kind]?.includes(id) ?? false)
