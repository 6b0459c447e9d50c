import { foldDigits } from './foldDigits'

/** Letters that Arabic keyboards and careful spellings write differently: «كتاب» is «کتاب», «مسئله» is «مسیله». */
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
/** Short vowels, tatweel, joiners and direction marks: they change how a word looks, not which word it is. */
const INVISIBLE = /[\u200d-\u200f\u202a-\u202e\u0640\u064b-\u0670\u2066-\u2069\ufeff]/g

/** One spelling for all: letters, digits and case folded, marks gone, the half-space a space. */
export const normalizePersian = (text: string): string =>
  foldDigits(text)
    .replace(FOLDED, (letter) => FOLDS[letter]!)
    .replaceAll('\u200c', ' ')
    .replace(INVISIBLE, '')
    .toLowerCase()

/** Folded, with single spaces between words and none around them. */
export const normalizeText = (text: string): string => normalizePersian(text).replace(/\s+/g, ' ').trim()

/** Folded, and written in one piece. */
export const compactText = (text: string): string => normalizeText(text).replace(/[\s._-]+/g, '')
