/*
 * Reports on the check of a photo or video: still being prepared, refused, or not completed on
 * this phone. A refusal asks for another file, whereas a failed check asks for another try with no
 * judgement of the content.
 */
import type { Words } from '../words'

export const moderate = {
  'moderate.block.photo': {
    fa: 'این عکس در کیورا جا ندارد. عکس دیگری انتخاب کنید.',
    en: 'This photo has no place on Kivora. Please choose another.',
  },
  'moderate.block.video': {
    fa: 'این ویدیو در کیورا جا ندارد. ویدیوی دیگری انتخاب کنید.',
    en: 'This video has no place on Kivora. Please choose another.',
  },
  'moderate.unchecked': {
    fa: 'بررسی روی این گوشی انجام نشد. دوباره امتحان کنید.',
    en: 'The check didn’t work on this phone. Please try again.',
  },
  'moderate.checking': { fa: 'در حال آماده‌سازی…', en: 'Getting ready…' },
} satisfies Words<'moderate'>
