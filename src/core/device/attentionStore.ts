import { create } from 'zustand'
import type { Bilingual } from '#/core/i18n/locale'
import { persisted } from '#/core/storage/persistedStore'
import { isInBackground, onForeground } from '#/lib/foreground'
import { checkPermission } from './permissions'

/** News about the app. A badge shows while there are rows and the user hasn't seen this version. */
export const WHATS_NEW: { version: number; rows: Bilingual[] } = { version: 1, rows: [] }

interface AttentionState {
  /** How many of the camera and microphone permissions are missing. */
  perms: number
  /** Open support tickets, counted by their store. */
  tickets: number
  newsSeen: number
  /** Badges that have already been animated. */
  pulsed: string
  scan: () => Promise<void>
  seeNews: () => void
  pulse: (signature: string) => void
}

export const useAttentionStore = create<AttentionState>()(
  persisted(
    (set, get) => ({
      perms: 0,
      tickets: 0,
      newsSeen: 0,
      pulsed: '',
      scan: async () => {
        const states = await Promise.all([checkPermission('camera'), checkPermission('microphone')])
        const perms = states.filter((state) => state !== 'granted' && state !== 'unknown').length
        if (perms !== get().perms) set({ perms })
      },
      seeNews: () => {
        if (get().newsSeen < WHATS_NEW.version) set({ newsSeen: WHATS_NEW.version })
      },
      pulse: (pulsed) => {
        if (pulsed !== get().pulsed) set({ pulsed })
      },
    }),
    { name: 'kv.attention', scope: 'user', partialize: ({ newsSeen, pulsed }) => ({ newsSeen, pulsed }) },
  ),
)

/** Counts again each time the user returns, because permissions may have changed in the system settings. */
export function watchPermissions(): () => void {
  const scan = () => useAttentionStore.getState().scan()
  if (!isInBackground()) void scan()
  return onForeground(scan)
}
