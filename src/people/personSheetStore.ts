import { use, useState } from 'react'
import { create } from 'zustand'
import { InFront } from '#/core/device/inFront'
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
forgetWithOwner(usePersonSheet, 'account')

/** Each opening has a person of its own: the sheet may rest elsewhere with the same one. */
export const openPersonSheet = (person: Person, options: PersonSheetOptions = {}): void =>
  usePersonSheet.setState({ ...CLOSED, ...options, person: { ...named(person) } })

export const closePersonSheet = (): void => usePersonSheet.setState(CLOSED)

/** For what makes way for it: whether it was opened over the page around. One of another page may rest there. */
export function useIsPersonSheetHere(): boolean {
  const person = usePersonSheet((sheet) => sheet.person)
  const isInFront = use(InFront)
  const [last, setLast] = useState({ person, isHere: person !== null && isInFront })
  if (person !== last.person) setLast({ person, isHere: person !== null && isInFront })
  return last.isHere
}
