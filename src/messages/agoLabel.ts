import type { TextKey } from '#/ui/i18n/translate'

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

/** How long ago something was, in a word or two. Both in epoch ms; the number is still to be written in the person's digits. */
export function agoLabel(time: number, now: number): { key: TextKey; n?: number } {
  const age = Math.max(0, now - time)
  if (age < MINUTE) return { key: 'msg.ago.now' }
  if (age < HOUR) return { key: 'msg.ago.min', n: Math.floor(age / MINUTE) }
  if (age < DAY) return { key: 'msg.ago.hour', n: Math.floor(age / HOUR) }
  if (age < 2 * DAY) return { key: 'msg.ago.yesterday' }
  if (age < 7 * DAY) return { key: 'msg.ago.day', n: Math.floor(age / DAY) }
  return { key: 'msg.ago.week', n: Math.floor(age / (7 * DAY)) }
}
