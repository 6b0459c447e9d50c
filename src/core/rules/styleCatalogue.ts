import { DAY, daysUntil } from '#/lib/time'

export const STYLE_SLOTS = ['face', 'aura', 'name', 'entrance', 'victory', 'bubble'] as const
export type StyleSlot = (typeof STYLE_SLOTS)[number]

/** Visible wherever the user appears, or only for a moment. */
type StyleGroup = 'always' | 'moment'
export const SLOT_GROUP: Readonly<Record<StyleSlot, StyleGroup>> = {
  face: 'always',
  aura: 'always',
  name: 'always',
  entrance: 'moment',
  victory: 'moment',
  bubble: 'moment',
}

/** The days of a rental paid in coins. */
export const RENT_SHORT = 7
/** The days of a rental paid in gems. */
export const RENT_LONG = 30

const PRICES = [
  ['aura.glow', 'coin', 300],
  ['aura.ember', 'coin', 350],
  ['aura.frost', 'coin', 350],
  ['aura.aurora', 'gem', 45],
  ['aura.royal', 'gem', 75],
  ['aura.nova', 'gem', 105],
  ['name.ember', 'coin', 400],
  ['name.frost', 'coin', 400],
  ['name.mint', 'coin', 450],
  ['name.rose', 'coin', 450],
  ['name.gold', 'gem', 45],
  ['name.royal', 'gem', 90],
  ['name.neon', 'gem', 90],
  ['name.steel', 'gem', 60],
  ['entrance.sparks', 'coin', 300],
  ['entrance.petals', 'coin', 300],
  ['entrance.thunder', 'gem', 36],
  ['entrance.royal', 'gem', 75],
  ['victory.stars', 'coin', 300],
  ['victory.rain', 'coin', 400],
  ['victory.fireworks', 'gem', 36],
  ['victory.crown', 'gem', 75],
  ['bubble.gilt', 'coin', 500],
  ['bubble.velvet', 'coin', 500],
  ['bubble.ink', 'gem', 45],
  ['bubble.aurora', 'gem', 90],
] as const satisfies readonly (readonly [`${StyleSlot}.${string}`, 'coin' | 'gem', number])[]

type StyleId = (typeof PRICES)[number][0]

export interface StyleItem {
  id: StyleId
  slot: StyleSlot
  currency: 'coin' | 'gem'
  price: number
  /** The number of days for one payment. */
  days: number
}

/** The slot of an item: the part of its id before the first dot. */
export function slotOf(id: string): StyleSlot | null {
  const slot = id.slice(0, Math.max(0, id.indexOf('.')))
  return STYLE_SLOTS.find((known) => known === slot) ?? null
}

/** The kind of an item within its slot, such as `neon` for `name.neon`. */
export function kindOf(id: string | null | undefined): string | null {
  const dot = id?.indexOf('.') ?? -1
  return dot < 0 ? null : id!.slice(dot + 1)
}

/** All items for rent. Faces are bought once and have their own catalogue. */
export const STYLE_ITEMS: readonly StyleItem[] = PRICES.map(([id, currency, price]) => ({
  id,
  slot: slotOf(id)!,
  currency,
  price,
  days: currency === 'coin' ? RENT_SHORT : RENT_LONG,
}))

export const styleById = (id: string): StyleItem | undefined => STYLE_ITEMS.find((item) => item.id === id)
export const stylesIn = (slot: StyleSlot): StyleItem[] => STYLE_ITEMS.filter((item) => item.slot === slot)
export const slotsIn = (group: StyleGroup): StyleSlot[] => STYLE_SLOTS.filter((slot) => SLOT_GROUP[slot] === group)

/** The end of each item's rental, in ms. */
type Grants = Readonly<Record<string, number>>

export const isLive = (grants: Grants, id: string, now: number): boolean => (grants[id] ?? 0) > now

/** Whole days until a rental ends. A started day counts as one. Null without a rental. */
export const daysLeft = (end: number | null | undefined, now: number): number | null => (end == null ? null : daysUntil(end, now))

/** The new end of a rental. The remaining time is kept. */
export const extend = (end: number | null | undefined, days: number, now: number): number => Math.max(end ?? now, now) + days * DAY

/** The items of a user that others see. */
export type StyleLook = Readonly<Partial<Record<Exclude<StyleSlot, 'face'>, string>>>

export const NO_STYLE: StyleLook = Object.freeze({})

/** The worn items whose rental is still valid. */
export function liveStyle(grants: Grants, worn: Readonly<Partial<Record<StyleSlot, string>>>, now: number): StyleLook {
  const look: Partial<Record<StyleSlot, string>> = {}
  for (const slot of STYLE_SLOTS) {
    const id = worn[slot]
    if (slot !== 'face' && id && isLive(grants, id, now)) look[slot] = id
  }
  return look
}
