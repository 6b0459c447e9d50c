import { create } from 'zustand'
import { onSessionChange } from '#/core/session/sessionChange'
import type { Person } from '#/people/person'

/** The sheets above the cards. `gift` is the preselected one. */
type DeckSheet =
  { kind: 'filters' | 'scope' | 'map' } | { kind: 'report'; person: Person } | { kind: 'gift'; to: Person; gift: string | null }

export const useDeckSheet = create<{ sheet: DeckSheet | null }>()(() => ({ sheet: null }))
export const openDeckSheet = (sheet: DeckSheet): void => useDeckSheet.setState({ sheet })
export const closeDeckSheet = (): void => useDeckSheet.setState({ sheet: null })

// It may be about a sample person, whom the new account doesn't know.
onSessionChange(closeDeckSheet)
