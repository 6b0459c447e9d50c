import parsePhoneNumber, { AsYouType, type CountryCode, getCountries, getCountryCallingCode } from 'libphonenumber-js'
import type { Locale } from '#/ui/i18n/locale'
import { foldDigits } from '#/ui/text/foldDigits'

// This file includes the numbering plans of the whole world, so import it only where users type a number.

/** International digits without "+", or null if the number is invalid. */
export function normalizePhone(text: string, region: string): string | null {
  const number = parsePhoneNumber(foldDigits(text).replace(/[^\d+]/g, ''), region as CountryCode)
  return number?.isValid() ? number.number.slice(1) : null
}

/** Formats the digits typed so far as usual in the region. */
export const formatPhoneAsYouType = (text: string, region: string): string =>
  new AsYouType(region as CountryCode).input(foldDigits(text).replace(/\D/g, ''))

export interface CountryEntry {
  code: string
  /** The calling code. */
  dial: string
  name: string
  flag: string
}

export const flagEmoji = (code: string): string =>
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
