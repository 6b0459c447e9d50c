import type { Currency } from '#/rewards/wallet/storeSheet'

/** Primary weapons. The pistol is always available as well. */
export const LASTLIGHT_PRIMARIES: readonly string[] = ['ak', 'smg', 'shotgun']
/** Guns that every user has. */
export const LASTLIGHT_STARTER_GUNS: readonly string[] = ['ak', 'pistol']
/** Prices in coins, also for parts. */
export const LASTLIGHT_GUN_PRICES: Readonly<Record<string, number>> = { ak: 0, pistol: 0, smg: 1500, shotgun: 2500 }

export const LASTLIGHT_PART_PRICES: Readonly<Record<string, number>> = {
  suppressor: 1400,
  comp: 900,
  scope: 1200,
  reddot: 700,
  laser: 800,
  flashlight: 600,
  grip: 700,
  drum: 1000,
  fastmag: 800,
}
/** The slot of each part. A gun has one of each. */
export const LASTLIGHT_PART_SLOTS: Readonly<Record<string, string>> = {
  suppressor: 'muzzle',
  comp: 'muzzle',
  scope: 'optic',
  reddot: 'optic',
  laser: 'side',
  flashlight: 'under',
  grip: 'grip',
  drum: 'mag',
  fastmag: 'mag',
}
export const LASTLIGHT_GUN_PARTS: Readonly<Record<string, readonly string[]>> = {
  ak: Object.keys(LASTLIGHT_PART_SLOTS),
  smg: ['suppressor', 'comp', 'reddot', 'laser', 'flashlight', 'grip', 'drum', 'fastmag'],
  shotgun: ['reddot', 'laser', 'flashlight', 'drum'],
  pistol: ['suppressor', 'reddot', 'laser', 'flashlight', 'drum', 'fastmag'],
}

export const LASTLIGHT_LOOK_SLOTS = ['outfit', 'camo', 'bag', 'hat'] as const
export type LookSlot = (typeof LASTLIGHT_LOOK_SLOTS)[number]
export type LastlightLook = Record<LookSlot, string>

/** The server's names of these slots. */
export const LASTLIGHT_LOOK_KINDS = { outfit: 'lloutfit', camo: 'llcamo', bag: 'llbag', hat: 'llhat' } as const satisfies LastlightLook

interface LookItem {
  id: string
  price: number
  currency: Currency
  /** The CSS variable with the item's colours. */
  token?: string
  /** The 3D model, and where it is attached to the character. */
  model?: string
  socket?: string
}

const freeItem = (id: string): LookItem => ({ id, price: 0, currency: 'coin' })
const dyedItem =
  (slot: LookSlot) =>
  (id: string, price: number, currency: Currency): LookItem => ({ id, price, currency, token: `--ll-${slot}-${id}` })
const attachedItem =
  (slot: LookSlot, socket: string) =>
  (id: string, price: number, currency: Currency): LookItem => ({ id, price, currency, model: `ll_${slot}_${id}`, socket })
const [outfit, camo, bag, hat] = [
  dyedItem('outfit'),
  dyedItem('camo'),
  attachedItem('bag', 'back_socket'),
  attachedItem('hat', 'head_socket'),
]

/** The first item of each slot is free. */
export const LASTLIGHT_LOOKS: Readonly<Record<LookSlot, readonly LookItem[]>> = {
  outfit: [freeItem('base'), outfit('desert', 1200, 'coin'), outfit('winter', 90, 'gem'), outfit('night', 120, 'gem')],
  camo: [freeItem('base'), camo('forest', 900, 'coin'), camo('night', 60, 'gem'), camo('ember', 90, 'gem'), camo('gold', 150, 'gem')],
  bag: [freeItem('none'), bag('small', 800, 'coin'), bag('medic', 1000, 'coin'), bag('travel', 60, 'gem')],
  hat: [freeItem('none'), hat('beanie', 500, 'coin'), hat('helmet', 900, 'coin'), hat('cap', 40, 'gem')],
}
export const LASTLIGHT_LOOK_DEFAULTS: LastlightLook = { outfit: 'base', camo: 'base', bag: 'none', hat: 'none' }

/** Parts by slot. */
type Fit = Readonly<Record<string, string>>

export interface LastlightLoadout {
  primary: string
  /** The chosen character. */
  op: string
  /** Mounted parts by gun. */
  fit: Readonly<Record<string, Fit>>
  look: LastlightLook
}

export const newLoadout = (op = 'dariush'): LastlightLoadout => ({ primary: 'ak', op, fit: {}, look: LASTLIGHT_LOOK_DEFAULTS })

export const canMountPart = (gun: string, part: string): boolean => !!LASTLIGHT_GUN_PARTS[gun]?.includes(part)

/** The parts that a gun has in a match. `lent`: a borrowed part, which replaces the one in its slot even if the user doesn't own it. */
export function fittedParts(mounted: Fit | undefined, gun: string, owned: readonly string[], lent?: string): string[] {
  const parts = Object.values(mounted ?? {}).filter((part) => part && owned.includes(part) && canMountPart(gun, part))
  if (!lent || !canMountPart(gun, lent)) return parts
  return [...parts.filter((part) => LASTLIGHT_PART_SLOTS[part] !== LASTLIGHT_PART_SLOTS[lent]), lent]
}
