import { fieldsOf, itemsOf, textOf } from '#/lib/readFields'
import { isEnded, type StoredWrite, useStoredWrites } from './storedWrites'
import type { SyncedValueName } from './writeNames'

/**
 * A text as others see it: if the server has refused the user's last one, the one from before. For screens that show the text before the code
 * of its `syncedValues` has loaded.
 */
export function shownText(name: SyncedValueName, field: string, text: string, entries: readonly StoredWrite[]): string {
  const isRefused = (write: StoredWrite) => isEnded(write) || fieldsOf(write.data).wasRefused === true
  const refused = entries.find((write) => write.kind === name && write.dedupeKey === field && isRefused(write))
  const [before] = itemsOf(fieldsOf(refused?.data).mayHave)
  return refused ? (textOf(before) ?? '') : text
}

/** The same for a component. */
export const useShownText = (name: SyncedValueName, field: string, text: string): string =>
  useStoredWrites(({ entries }) => shownText(name, field, text, entries))
