import { getCountries, getCountryCallingCode } from 'libphonenumber-js'
import type { CSSProperties } from 'react'
import type { Locale } from '#/core/i18n/locale'
import { type Birthday, daysUntilBirthday } from '#/core/rules/birthday'
import { findGameLinks, type GameLink } from '#/core/rules/gameLinks'
import { bestFieldScore } from '#/core/text/match'
import { BALL, type FootballSide } from '#/games/football/rules/world'
import { scoreBox, type YahtzeeBox } from '#/games/yahtzee/rules/yahtzeeScore'
import { CELL_SIZE_M, type LngLat, longitudeScale, M_PER_DEG_LAT } from '#/lib/geo'
import { NOTIFICATION_REGISTRY, type NotificationSpec, type NotificationType } from '#/notifications/registry'
import { BADGES } from '#/rewards/badges/badges'
import { AVATARS } from '#/ui/identity/avatars'
import type { Variants } from '#/ui/kit/animation/motion'
import { T } from '#/ui/kit/animation/transitions'

export const BADGE_COUNT = BADGES.length
export const FREE_AVATARS = AVATARS.filter(({ price }) => price === 0)
/** Distances of posts in km. 0: anywhere. */
export const RADIUS_CHOICES = [5, 25, 100, 0] as const

/** A birthday is soon if it is at most this many days away. */
export const SOON_DAYS = 7
export function birthdayWhen(birthday: Birthday, now?: Date | number): 'today' | 'tomorrow' | 'soon' | null {
  const days = daysUntilBirthday(birthday, now)
  if (days > SOON_DAYS) return null
  return days === 0 ? 'today' : days === 1 ? 'tomorrow' : 'soon'
}

const byType = <Key extends keyof NotificationSpec>(key: Key) =>
  Object.fromEntries(
    Object.entries(NOTIFICATION_REGISTRY).flatMap(([type, spec]) => (spec[key] === undefined ? [] : [[type, spec[key]]])),
  ) as Partial<Record<NotificationType, NotificationSpec[Key]>>
export const NOTIFICATION_TONES = byType('tone')
export const NOTIF_TYPE_ICONS = byType('icon')
export const NOTIF_GROUP_KEYS = byType('many')

export const materialize: Variants = {
  hidden: { opacity: 0, scale: 0.9, y: 6 },
  show: { opacity: 1, scale: 1, y: 0, transition: T.materialize },
}
export const sheetIn: Variants = {
  hidden: { y: '100%' },
  show: { y: 0, transition: T.overlay },
  exit: { y: '100%', transition: T.swap },
}

const PAIRED = ['gold', 'diamond', 'warning', 'success', 'danger']
/** The text and background colours of a tone whose name comes from outside. An unknown name counts as `brand`. */
export function toneStyle(tone?: string): CSSProperties {
  if (tone === 'love') return { color: 'var(--kv-love)', background: 'color-mix(in srgb, var(--kv-love) 14%, transparent)' }
  const name = tone && PAIRED.includes(tone) ? tone : 'brand'
  return { color: `var(--kv-${name})`, background: `var(--kv-${name}-soft)` }
}

/** The points that the dice give in a box, without the rules for further yahtzees. */
export const boxScore = (box: YahtzeeBox, dice: readonly number[]): number => scoreBox(box, dice, {})

/** The side of a disc; null for the ball. */
export function sideOfBody(index: number): FootballSide | null {
  if (index === BALL) return null
  return index < 5 ? 'a' : 'b'
}

export function cellSteps(lat: number): { latStep: number; lngStep: number } {
  const latStep = CELL_SIZE_M / M_PER_DEG_LAT
  return { latStep, lngStep: latStep / longitudeScale(lat) }
}
/** The centre of the cell that contains a point. */
export function snapToCell([lng, lat]: LngLat): [number, number] {
  const middle = (value: number, step: number) => (Math.floor(value / step) + 0.5) * step
  const middleLat = middle(lat, cellSteps(lat).latStep)
  return [middle(lng, cellSteps(middleLat).lngStep), middleLat]
}

export const findGameLink = (text: string | null | undefined): GameLink | null => findGameLinks(text)[0]?.link ?? null

/** How well a text matches one word of `searchTokens`: from 0 for not at all to 100 for the same word. */
export const fuzzyScore = (text: string | null | undefined, token: string): number => bestFieldScore([[text, 1]], token)

/** A text with simple markup in one line, for previews. */
export const plainText = (text: string): string =>
  text
    .replace(/^[^\S\r\n]*#{1,3}[^\S\r\n]+/gm, '')
    .replace(/^[^\S\r\n]*[-•][^\S\r\n]+/gm, '• ')
    .replaceAll('**', '')
    .replace(/\s*\n\s*/g, ' ')
    .replace(/\s{2,}/g, ' ')
    .trim()

export interface CountryEntry {
  code: string
  /** The calling code. */
  dial: string
  name: string
  flag: string
}

const flagEmoji = (code: string): string =>
  code.toUpperCase().replace(/[A-Z]/g, (letter) => String.fromCodePoint(0x1f1e6 + letter.charCodeAt(0) - 65))

const lists = new Map<Locale, CountryEntry[]>()

/** All countries, sorted by name in the given language. */
export function countryList(locale: Locale): CountryEntry[] {
  let list = lists.get(locale)
  if (!list) {
    const names = new Intl.DisplayNames(locale, { type: 'region' })
    const { compare } = new Intl.Collator(locale)
    list = getCountries()
      .map((code) => ({ code, dial: getCountryCallingCode(code), name: names.of(code) ?? code, flag: flagEmoji(code) }))
      .sort((a, b) => compare(a.name, b.name))
    lists.set(locale, list)
  }
  return list
}

/** A country code without a numbering plan has no calling code. */
export const countryByCode = (code: string, locale: Locale): CountryEntry =>
  countryList(locale).find((country) => country.code === code) ?? { code, dial: '', name: code, flag: flagEmoji(code) }
