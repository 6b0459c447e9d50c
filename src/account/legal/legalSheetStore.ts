import { create } from 'zustand'
import type { LegalDocId } from './legalDocs'

type LegalPage = 'index' | LegalDocId

interface LegalSheetState {
  open: LegalPage | null
  /** Where back leads. Null closes the sheet. */
  from: 'index' | null
  show: (page: LegalPage) => void
  /** Opens a document of the list. */
  push: (doc: LegalDocId) => void
  back: () => void
  hide: () => void
}

export const useLegalSheet = create<LegalSheetState>((set) => ({
  open: null,
  from: null,
  show: (page) => set({ open: page, from: null }),
  push: (doc) => set({ open: doc, from: 'index' }),
  back: () => set(({ from }) => ({ open: from, from: null })),
  hide: () => set({ open: null, from: null }),
}))
