import type { Locale } from '#/core/i18n/locale'
import { type TextKey, translate } from '#/core/i18n/translate'
import type { Tone } from '#/ui/kit/tones'
import { type NotificationItem, notifActor } from './notificationItem'
import { linesOf, notificationSpec } from './registry'

type Vars = Record<string, string>

export interface NotificationText {
  title: TextKey
  body?: TextKey
  vars?: Vars
  tone: Tone
  avatar?: string
  name?: string
}

/** The text keys of a notification with their values, and its look. */
export function notificationText(item: NotificationItem, locale: Locale, now?: number): NotificationText {
  const { type, params, at } = item
  const { of, tone } = notificationSpec(type)
  const actor = of === 'person' ? notifActor(item) : null
  const { vars, ...lines } = linesOf(type, params, locale, at, now)
  return {
    ...lines,
    vars: { name: actor?.name ?? '', ...vars },
    tone,
    ...(actor && { avatar: actor.avatar ?? undefined, name: actor.name }),
  }
}

/** Invisible characters around an inserted word. They keep its writing direction from reordering the sentence. */
const FIRST_STRONG = '\u2068'
const END = '\u2069'

export const translateLine = (locale: Locale, key: TextKey, vars: Vars = {}): string =>
  translate(locale, key, Object.fromEntries(Object.entries(vars).map(([name, value]) => [name, value && FIRST_STRONG + value + END])))

/** Splits a line at names and other inserted words. */
export const splitLine = (line: string): { text: string; own: boolean }[] =>
  line
    .split(/(\u2068[^\u2069]*\u2069)/)
    .filter(Boolean)
    .map((text) => (text.startsWith(FIRST_STRONG) ? { text: text.slice(1, -1), own: true } : { text, own: false }))
