import { create } from 'zustand'
import { persisted } from '#/core/storage/persistedStore'
import { fields, nullable, number, string } from '#/lib/schema'
import { NOT_SNOOZED, type Snooze, snoozeFor } from './snooze'

interface BundleState extends Snooze<string> {
  /** The updater's id of the bundle that starts next. */
  pending: string | null
  /** The server has withdrawn the running bundle, and there is a replacement. */
  retired: boolean
  stage: (updaterId: string) => void
  retire: (retired: boolean) => void
  snooze: (hours: number, updaterId: string) => void
}

export const useBundleStore = create<BundleState>()(
  persisted(
    (set) => ({
      ...NOT_SNOOZED,
      pending: null,
      retired: false,
      stage: (pending) => set({ pending }),
      retire: (retired) => set({ retired }),
      snooze: (hours, updaterId) => set(snoozeFor(hours, updaterId)),
    }),
    {
      name: 'kv.bundle',
      version: 1,
      scope: 'phone',
      partialize: ({ snoozedUntil, snoozedFor }) => ({ snoozedUntil, snoozedFor }),
      read: fields({ snoozedUntil: nullable(number), snoozedFor: nullable(string) }),
    },
  ),
)
