/*
 * Texts for opening a chest and for telling what was in it.
 */
import { GOLD_DAYS } from '../phrases'
import type { Words } from '../words'

/**
 * In `chest.gift.note` the English `{n|coin|coins}` carries the number itself, so 20 reads “with
 * 20 coins”.
 */
export const chest = {
  'chest.open': { fa: 'بازش کنید', en: 'Open it' },
  'chest.tease': { fa: 'ببینیم تویش چیست', en: 'Let’s see what’s inside' },
  'chest.gift.note': { fa: 'رفت روی قفسهٔ هدیه‌ها · {n} سکه هم همراهش بود', en: 'Went to your gift shelf · with {n|coin|coins}' },
  'chest.gold': GOLD_DAYS,
  'chest.gold.note': { fa: 'به اشتراک شما اضافه شد', en: 'Added to your Gold' },
  'chest.pity': { fa: 'این یکی را به شما بدهکار بودیم.', en: 'We owed you this one.' },
} satisfies Words<'chest'>
