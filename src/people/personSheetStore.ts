import { create } from 'zustand'
import { forgetWithOwner } from '#/lib/keptStore'
import { named } from './named'
import type { Person } from './person'

export interface PersonSheetOptions {
  /** How far away they are, where the screen knows it. */
  distanceKm?: number | null
  /** After a tap on the heart, whether or not they were liked before. */
  onLike?: (person: Person) => void
  /** In place of the sheet's own gifts. `gift` is the one that was suggested. */
  onGift?: (person: Person, gift: string | null) => void
}

interface PersonSheetState extends PersonSheetOptions {
  /** Whom the sheet shows. */
  person: Person | null
}

const CLOSED: PersonSheetState = { person: null, distanceKm: null, onLike: undefined, onGift: undefined }

/** The sheet about somebody, which every screen may open. */
export const usePersonSheet = create<PersonSheetState>()(() => CLOSED)
forgetWithOwner(usePersonSheet)

export const openPersonSheet = (person: Person, options: PersonSheetOptions = {}): void =>
  usePersonSheet.setState({ ...CLOSED, ...options, person: named(person) })

export const closePersonSheet = (): void => usePersonSheet.setState(CLOSED)
