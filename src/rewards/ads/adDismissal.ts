import { isoDay } from '#/core/clock/dayKey'
import { readText, writeText } from '#/core/storage/storedText'

const entryOf = (slot: string) => `kv.ads.dismissed.${slot}`

/** The local date, in the format in which dismissals are stored. */
export const adDayKey = isoDay

export const isAdDismissedToday = (slot: string): boolean => readText(entryOf(slot)) === adDayKey()
export const dismissAdToday = (slot: string): void => writeText(entryOf(slot), adDayKey())
