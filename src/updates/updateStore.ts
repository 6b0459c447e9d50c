import { create } from 'zustand'
import { persisted } from '#/core/storage/persistedStore'
import { fields, nullable, number } from '#/lib/schema'
import { NOT_SNOOZED, type Snooze, snoozeFor } from './snooze'

interface UpdateState extends Snooze<number> {
  snooze: (hours: number, build: number) => void
}

/** When a newer native app may be offered again. */
export const useUpdateStore = create<UpdateState>()(
  persisted((set) => ({ ...NOT_SNOOZED, snooze: (hours, build) => set(snoozeFor(hours, build)) }), {
    name: 'kv.update',
    version: 2,
    scope: 'phone',
    read: fields({ snoozedUntil: nullable(number), snoozedFor: nullable(number) }),
  }),
)

let shown = false
/** Whether the offer has opened by itself in this run. */
export const updateSheetShown = (): boolean => shown
export const markUpdateSheetShown = (): void => {
  shown = true
}
