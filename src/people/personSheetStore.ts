import { use, useState } from 'react'
import { create } from 'zustand'
import { InFrontContext } from '#/core/device/inFront'
import { isSampleId } from '#/core/net/request/sampleIds'
import { onSessionChange } from '#/core/session/sessionChange'
import { resetPerUser } from '#/core/storage/persistedStore'
import { named } from './named'
import type { Person } from './person'

export interface PersonSheetOptions {
  /** The person's distance, if the screen knows it. */
  distanceKm?: number | null
  /** Called on a tap on the heart, even if the person was already liked. Returns true if it has given the like itself. */
  onLike?: (person: Person) => boolean
  /** Replaces the sheet's own gifts. `gift` is the one that was suggested. */
  onGift?: (person: Person, gift: string | null) => void
}

interface PersonSheetState extends PersonSheetOptions {
  /** Null while the sheet is closed. */
  person: Person | null
}

const CLOSED: PersonSheetState = { person: null, distanceKm: null, onLike: undefined, onGift: undefined }

/** The sheet about a person, which every screen can open. */
export const usePersonSheet = create<PersonSheetState>()(() => CLOSED)
resetPerUser(usePersonSheet)

/** Copies the person, so that each opening is noticed. The sheet may still be open for the same person on a hidden page. */
export const openPersonSheet = (person: Person, options: PersonSheetOptions = {}): void =>
  usePersonSheet.setState({ ...CLOSED, ...options, person: { ...named(person) } })

export const closePersonSheet = (): void => usePersonSheet.setState(CLOSED)

onSessionChange(() => {
  if (isSampleId(usePersonSheet.getState().person?.id)) closePersonSheet()
})

/** For components that make room for the sheet: whether it was opened on the page around them. It may also be open on a hidden one. */
export function useIsPersonSheetHere(): boolean {
  const person = usePersonSheet((sheet) => sheet.person)
  const isInFront = use(InFrontContext)
  const [last, setLast] = useState({ person, isHere: person !== null && isInFront })
  if (person !== last.person) setLast({ person, isHere: person !== null && isInFront })
  return last.isHere
}
