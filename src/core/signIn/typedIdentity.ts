import { foldDigits } from '#/core/text/foldDigits'

/**
 * Cleans a typed address, name or code: converts Persian digits, and removes invisible characters, surrounding spaces and a full stop at
 * the end, which Persian keyboards and copied texts add. Call it when the text is used, not while the user is typing: if a field changes
 * while the keyboard is composing a word, the word is entered twice.
 */
export const plainTyped = (text: string): string =>
  foldDigits(text)
    .replace(/\p{Cf}/gu, '')
    .replace(/^\s+|[\s.]+$/g, '')

/** Null for Persian letters, too: no mailbox has them, but a Persian keyboard types them. */
export function normalizeEmail(text: string): string | null {
  const address = plainTyped(text).toLowerCase()
  return /^[!-?A-~]+@[!-?A-~]+\.[!-?A-~]{2,}$/.test(address) ? address : null
}

export const normalizeUsername = (text: string): string => plainTyped(text).toLowerCase()
