import { readText, writeText } from '#/lib/storedText'

const entryOf = (slot: string) => `kv.ads.dismissed.${slot}`

/** A local day as the marks have it: "2026-03-07". */
export function adDayKey(time: Date | number = Date.now()): string {
  const day = new Date(time)
  const two = (value: number) => String(value).padStart(2, '0')
  return `${day.getFullYear()}-${two(day.getMonth() + 1)}-${two(day.getDate())}`
}

export const isAdDismissedToday = (slot: string): boolean => readText(entryOf(slot)) === adDayKey()
export const dismissAdToday = (slot: string): void => writeText(entryOf(slot), adDayKey())
