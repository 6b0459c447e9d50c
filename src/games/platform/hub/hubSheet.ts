import { create } from 'zustand'
import { haptic } from '#/core/device/haptics'
import { forgetWithOwner } from '#/lib/keptStore'
import type { Person } from '#/people/person'
import type { TextKey } from '#/ui/i18n/translate'
import type { RoomWire } from './rooms'

/** What can lie over the games tab, one at a time. */
export type HubSheet =
  /** Whole lists, of which the page shows the beginning. */
  | { kind: 'matches' | 'tables' | 'nearby' | 'history' }
  | { kind: 'settings' }
  | { kind: 'games'; reason: 'browse' | 'pick' | 'invite'; who?: Person }
  | { kind: 'invite'; who: Person }
  /** Somebody's link asks the person to play. */
  | { kind: 'offer'; who: Person; game: string }
  /** A private table. */
  | { kind: 'table'; room: RoomWire }
  /** `up`: it has just been reached. */
  | { kind: 'level'; up: number | null }
  | { kind: 'soon' | 'trouble'; text: TextKey }

interface HubView {
  sheet: HubSheet | null
  /** A line of the page that lights up when the page next shows. */
  line: string | null
}

export const useHubSheet = create<HubView>()(() => ({ sheet: null, line: null }))
forgetWithOwner(useHubSheet, 'account')

export const openHubSheet = (sheet: HubSheet): void => useHubSheet.setState({ sheet })
export const closeHubSheet = (): void => useHubSheet.setState({ sheet: null })

/** `match-7`, `table-7`, `invite-7`. */
export const pointAt = (line: string): void => useHubSheet.setState({ line })

/** A game for the person to choose. */
export function pickGame(): void {
  haptic('select')
  openHubSheet({ kind: 'games', reason: 'pick' })
}

export function tellTrouble(text: TextKey): void {
  haptic('warning')
  openHubSheet({ kind: 'trouble', text })
}

export function tellSoon(text: TextKey): void {
  haptic('warning')
  openHubSheet({ kind: 'soon', text })
}
