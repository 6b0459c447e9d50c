import { expect, test } from 'vitest'
import { compactText, normalizeText } from './normalize'

test.each([
  ['Arabic and Persian letters', 'كيميا', 'کیمیا'],
  ['hamzas and madda', 'آرائیٔ مؤثرۀ', 'ارایی موثره'],
  ['Persian and Arabic digits', '۱۲۳٤٥٦', '123456'],
  ['short vowels and tatweel', 'سَـــلام', 'سلام'],
  ['half-spaces and spaces', 'می‌رود', 'می رود'],
  ['direction marks', '\u2067\u202bسلام\u202c\u2069\u200f', 'سلام'],
  ['accents', 'Café Ångström, Øresund', 'cafe angstrom, øresund'],
  ['letter case and repeated white space', '  Bandar\u00a0\n Abbas ', 'bandar abbas'],
])('unifies %s', (_, text, folded) => expect(normalizeText(text)).toBe(folded))

test('a compact text has no separators', () => expect(compactText('Sar-e_Pol. ذهاب')).toBe('sarepolذهاب'))
