import { create } from 'zustand'
import { kept } from '#/lib/keptStore'

/** Who may write first: anyone who sees my card, only after two hearts, or only people I gave a heart to. */
export const MESSAGE_FROM_OPTIONS = ['all', 'mutual', 'liked'] as const
export type MessageFrom = (typeof MESSAGE_FROM_OPTIONS)[number]

interface PrivacyState {
  showAge: boolean
  showDistance: boolean
  /** My online dot and my last-seen time, both together. */
  showOnline: boolean
  messageFrom: MessageFrom
  /** My card is out of discovery; conversations stay. */
  paused: boolean
  /** I visit profiles without being listed among their viewers. */
  invisible: boolean
  showOnWeb: boolean
  showBirthday: boolean
  setShowAge: (on: boolean) => void
  setShowDistance: (on: boolean) => void
  setShowOnline: (on: boolean) => void
  setMessageFrom: (from: MessageFrom) => void
  setPaused: (on: boolean) => void
  setInvisible: (on: boolean) => void
  setShowOnWeb: (on: boolean) => void
  setShowBirthday: (on: boolean) => void
}

export const usePrivacyStore = create<PrivacyState>()(
  kept(
    (set) => ({
      showAge: true,
      showDistance: true,
      showOnline: true,
      messageFrom: 'all',
      paused: false,
      invisible: false,
      showOnWeb: true,
      showBirthday: true,
      setShowAge: (showAge) => set({ showAge }),
      setShowDistance: (showDistance) => set({ showDistance }),
      setShowOnline: (showOnline) => set({ showOnline }),
      setMessageFrom: (messageFrom) => set({ messageFrom }),
      setPaused: (paused) => set({ paused }),
      setInvisible: (invisible) => set({ invisible }),
      setShowOnWeb: (showOnWeb) => set({ showOnWeb }),
      setShowBirthday: (showBirthday) => set({ showBirthday }),
    }),
    { name: 'kv.privacy' },
  ),
)
