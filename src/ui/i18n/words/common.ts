/*
 * Holds general labels and a count of people, which `startAreas` brings in for the first paint.
 * With `n` = 1 the English count reads "1 person", with 5 "5 people".
 */
import type { Words } from '../words'

export const common = {
  'common.settings': { fa: 'تنظیمات', en: 'Settings' },
  'common.close': { fa: 'بستن', en: 'Close' },
  'common.back': { fa: 'بازگشت', en: 'Back' },
  'common.cancel': { fa: 'انصراف', en: 'Cancel' },
  'common.people': { fa: '{n} نفر', en: '{n|person|people}' },
  'common.soon': { fa: 'به‌زودی', en: 'Soon' },
} satisfies Words<'common'>
