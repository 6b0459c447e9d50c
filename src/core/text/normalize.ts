import { foldDigits } from './foldDigits'

/** Letters that Arabic keyboards and careful writers use, and their common spelling: «كتاب» is «کتاب», «مسئله» is «مسیله». */
const FOLDS: Readonly<Record<string, string>> = {
  '\u064a': 'ی',
  '\u0649': 'ی',
  '\u0626': 'ی',
  '\u06cd': 'ی',
  '\u0643': 'ک',
  '\u0622': 'ا',
  '\u0623': 'ا',
  '\u0625': 'ا',
  '\u0671': 'ا',
  '\u0629': 'ه',
  '\u06c0': 'ه',
  '\u06d5': 'ه',
  '\u0624': 'و',
}
const FOLDED = new RegExp(`[${Object.keys(FOLDS).join('')}]`, 'g')
/** "café" is also typed "cafe". */
const ACCENTED = /[\u00c0-\u024f\u1e00-\u1eff]/g
/** Short vowels, tatweel, joiners and direction marks. They change how a word looks, but it stays the same word. */
const INVISIBLE = /[\u200d-\u200f\u202a-\u202e\u0640\u064b-\u0670\u2066-\u2069\ufeff]/g

/**
 * Unifies the spelling: replaces variants of letters and digits, makes letters lower-case, removes marks, and turns half-spaces into
 * spaces.
 */
export const normalizePersian = (text: string): string =>
  foldDigits(text)
    .replace(FOLDED, (letter) => FOLDS[letter]!)
    .replace(ACCENTED, (letter) => letter.normalize('NFD')[0]!)
    .replaceAll('\u200c', ' ')
    .replace(INVISIBLE, '')
    .toLowerCase()

/** Unified spelling, with single spaces between words and none at the ends. */
export const normalizeText = (text: string): string => normalizePersian(text).replace(/\s+/g, ' ').trim()

/** Unified spelling, without any separators. */
export const compactText = (text: string): string => normalizeText(text).replace(/[\s._-]+/g, '')
