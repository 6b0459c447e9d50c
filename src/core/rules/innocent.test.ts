/*
 * Guards the words filter against refusing harmless texts, and against becoming too lenient in
 * return. Several rows of the first list have a close counterpart in the last one. The field
 * matters too: a footballer's surname passes inside a comment but is refused alone as a name.
 */
import { expect, test } from 'vitest'
import { checkUsername } from '#/account/usernameApi'
import { isBlockedText, type WordsField } from './checkWords'

test.each<[WordsField, string]>([
  ['caption', 'یا نار کونی بردا و سلاما'],
  ['bio', 'قُلۡنَا يَٰنَارُ كُونِي بَرۡدٗا وَسَلَٰمًا'],
  ['comment', 'کونده بهترین مدافع بارساست'],
  ['name', 'Ali Moharramzadeh'],
  ['name', 'Sara Moharamzadeh'],
  ['bio', 'Muharramzadeh'],
  ['comment', 'سکسکش بند نمیاد'],
  ['name', 'مبیناموسوی'],
  ['name', 'مبینا‌موسوی'],
  ['caption', '#مبیناموسوی'],
  ['request', 'سلام:/// چه خبر؟'],
  ['caption', 'کتاب هومو دئوس را خواندم'],
  ['caption', 'نیل کیر تخصصی'],
])('%s: %s', (field, text) => expect(isBlockedText(text, field)).toBe(false))
// `mobinamoosavi` contains `binamoosa`, which is refused below as a comment, so a plain substring
// search would fail here.
test.each(['mobinamoosavi', 'mobinamusavi', 'mobinamusic', 'binamoosavi'])('%s', (name) => expect(checkUsername(name)).toBe(null))
test.each<[WordsField, string]>([
  ['name', 'کونده'],
  ['name', 'haramzadeh'],
  ['comment', 'to haramzade'],
  ['comment', 'کسکش'],
  ['comment', 'بی‌ناموس'],
  ['comment', 'بیناموسا'],
  ['comment', 'تو یه کونی هستی'],
  ['comment', 'binamoosa'],
  ['request', 'http://sara'],
  ['request', 'https://www.sara.fun'],
])('still refused: %s %s', (field, text) => expect(isBlockedText(text, field)).toBe(true))
