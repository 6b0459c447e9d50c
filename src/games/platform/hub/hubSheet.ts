import { create } from 'zustand'
import { haptic } from '#/core/device/haptics'
import { getLocale } from '#/core/i18n/locale'
import { type TextKey, translate } from '#/core/i18n/translate'
import { resetPerUser } from '#/core/storage/persistedStore'
import type { Person } from '#/people/person'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { whenFree } from '#/ui/navigation/interruptions/whenFree'
import type { RoomWire } from './rooms'

/** The sheets of the games tab. Only one is open at a time. */
export type HubSheet =
  /** Complete lists, of which the page shows only the beginning. */
  | { kind: 'matches' | 'tables' | 'nearby' | 'history' }
  | { kind: 'settings' }
  | { kind: 'games'; reason: 'browse' | 'pick' | 'invite'; who?: Person }
  | { kind: 'invite'; who: Person }
  /** Another user's link invites the user to play. */
  | { kind: 'offer'; who: Person; game: string }
  /** A private table. */
  | { kind: 'table'; room: RoomWire }
  /** `up`: the level that was just reached. */
  | { kind: 'level'; up: number | null }
  | { kind: 'trouble'; text: TextKey }

interface HubView {
  sheet: HubSheet | null
  /** The row to highlight when the page is next visible. */
  line: string | null
}

export const useHubSheet = create<HubView>()(() => ({ sheet: null, line: null }))
resetPerUser(useHubSheet, 'account')

export const openHubSheet = (sheet: HubSheet): void => useHubSheet.setState({ sheet })
export const closeHubSheet = (): void => useHubSheet.setState({ sheet: null })

/** Highlights a row: `match-7`, `table-7`, `invite-7`. */
export const highlightRow = (line: string): void => useHubSheet.setState({ line })

/** Lets the user choose a game. */
export function pickGame(): void {
  haptic('select')
  openHubSheet({ kind: 'games', reason: 'pick' })
}

/** Says why something failed. `isStillHere`: whether the user still waits for it. Otherwise a notice says it, once they are free. */
export function showHubError(text: TextKey, isStillHere = true): void {
  haptic('warning')
  if (isStillHere) openHubSheet({ kind: 'trouble', text })
  else whenFree('result', () => pushAlert({ id: 'hub', tone: 'warning', title: translate(getLocale(), text) }))
}
