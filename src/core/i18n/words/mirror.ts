/*
 * Labels a person's own card and an offer to place it among the first nearby.
 */
import { LATER } from '../phrases'
import type { Words } from '../words'

/**
 * The span value must bring its own unit: “2 hours” gives “+ 2 hours free”.
 */
export const mirror = {
  'mirror.tag': { fa: 'این کارت شماست', en: 'This is your card' },
  'mirror.tag.star': { fa: 'با ستاره، جزو اولین کارت‌های نزدیک', en: 'With a star: among the first nearby' },
  'mirror.later': LATER,
  'mirror.cta.sub': { fa: 'جزو اولین کارت‌های نزدیک', en: 'Among the first nearby' },
  'mirror.cta.gift': { fa: '+ {span} هدیه', en: '+ {span} free' },
  'mirror.gift.say': { fa: '{span} هدیه', en: '{span} free' },
} satisfies Words<'mirror'>
