import type { ReactNode } from 'react'
import type { Currency } from '#/rewards/wallet/storeSheet'

export interface PickableItem {
  id: string
  /** Translated, as every text here. */
  name: string
  hint?: string
  art: ReactNode
  price: number
  currency: Currency
  owned: boolean
  /** Worn now. */
  equipped: boolean
  /** Of one rental. */
  days?: number
  /** When the owned rental ends, in ms since 1970. */
  until?: number
}

/** What a shelf is asked to do: wear what is owned, buy or rent the rest, or rent it for longer. */
interface PickerDeed extends PickableItem {
  renew?: boolean
}

export interface PickableShelf {
  id: string
  label: string
  note?: string
  /** The heading, and its line, that neighbours share. */
  group?: string
  groupNote?: string
  items: PickableItem[]
  /** False: nothing has changed. The balance has been looked at. */
  onTake: (deed: PickerDeed) => boolean
}

export interface PickableGame {
  id: string
  /** The address of a small picture. */
  icon?: string
  name: string
  shelves: PickableShelf[]
}

export interface Picked {
  shelf: PickableShelf
  item: PickableItem
}

/** What the bar shows: the chosen thing, or what is worn. Nobody is offered what they haven't looked at. */
export function pickedIn({ shelves }: PickableGame, chosen: { shelf: string; item: string } | null): Picked | null {
  const all = shelves.flatMap((shelf) => shelf.items.map((item): Picked => ({ shelf, item })))
  return (
    all.find(({ shelf, item }) => shelf.id === chosen?.shelf && item.id === chosen.item) ?? all.find(({ item }) => item.equipped) ?? null
  )
}
