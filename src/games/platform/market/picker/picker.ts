import type { ReactNode } from 'react'
import type { Currency } from '#/rewards/wallet/storeSheet'

export interface PickableItem {
  id: string
  /** Translated, like all texts here. */
  name: string
  hint?: string
  art: ReactNode
  price: number
  currency: Currency
  owned: boolean
  /** Whether the user is wearing it. */
  equipped: boolean
  /** The length of one rental. */
  days?: number
  /** When the current rental ends, in ms since 1970. */
  until?: number
}

/** The user's action on an item: to wear it, buy it, rent it, or extend the rental. */
interface PickerDeed extends PickableItem {
  renew?: boolean
}

export interface PickableShelf {
  id: string
  label: string
  note?: string
  /** Heading and note, shared by neighbouring shelves. */
  group?: string
  groupNote?: string
  items: PickableItem[]
  /** Returns false if nothing has changed. The balance has already been checked. */
  onTake: (action: PickerDeed) => boolean
}

export interface PickableGame {
  id: string
  /** The URL of a small picture. */
  icon?: string
  name: string
  shelves: PickableShelf[]
}

export interface Picked {
  shelf: PickableShelf
  item: PickableItem
}

/** The item in the bar: the selected one, or the one worn. Items that the user hasn't looked at are never offered. */
export function findPickedItem({ shelves }: PickableGame, chosen: { shelf: string; item: string } | null): Picked | null {
  const all = shelves.flatMap((shelf) => shelf.items.map((item): Picked => ({ shelf, item })))
  return (
    all.find(({ shelf, item }) => shelf.id === chosen?.shelf && item.id === chosen.item) ?? all.find(({ item }) => item.equipped) ?? null
  )
}
