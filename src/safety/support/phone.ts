import parsePhoneNumber, { AsYouType, type CountryCode } from 'libphonenumber-js'
import { foldDigits } from '#/core/text/foldDigits'

// This file includes the numbering plans of the whole world, so import it only where users type a number.

/** International digits without "+", or null if the number is invalid. */
export function normalizePhone(text: string, region: string): string | null {
  const number = parsePhoneNumber(foldDigits(text).replace(/[^\d+]/g, ''), region as CountryCode)
  return number?.isValid() ? number.number.slice(1) : null
}

/** Formats the digits typed so far as usual in the region. */
export const formatPhoneAsYouType = (text: string, region: string): string =>
  new AsYouType(region as CountryCode).input(foldDigits(text).replace(/\D/g, ''))
