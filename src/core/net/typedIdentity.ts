import { foldDigits } from '#/ui/text/foldDigits'

/**
 * Removes from a typed address, name or code what Persian keyboards and copied texts add: Persian digits, invisible marks, spaces around it
 * and a full stop at the end. It is for the moment when the text is used: a field that changes while a word is composed writes it twice.
 */
export const plainTyped = (text: string): string =>
  foldDigits(text)
    .replace(/\p{Cf}/gu, '')
    .replace(/^\s+|[\s.]+$/g, '')

export function normalizeEmail(text: string): string | null {
  const address = plainTyped(text).toLowerCase()
  return /^[^\s@]+@[^\s@]+\.[^\s@]{2,}$/.test(address) ? address : null
}

export const normalizeUsername = (text: string): string => plainTyped(text).toLowerCase()
