/*
 * Texts for showing people their own card and what a star does for its place. `{span}` is a
 * finished phrase in the same language: "1 hour" gives "+ 1 hour free".
 */
import { LATER } from '../phrases'
import type { Words } from '../words'

export const mirror = {
  'mirror.tag': { fa: 'این کارت شماست', en: 'This is your card' },
  'mirror.tag.star': { fa: 'با ستاره، اول دستهٔ افراد نزدیک', en: 'With a star: first among people nearby' },
  'mirror.later': LATER,
  'mirror.cta.sub': { fa: 'اول دستهٔ افراد نزدیک', en: 'First among people nearby' },
  'mirror.cta.gift': { fa: '+ {span} هدیه', en: '+ {span} free' },
  'mirror.gift.say': { fa: '{span} هدیه', en: '{span} free' },
} satisfies Words<'mirror'>
