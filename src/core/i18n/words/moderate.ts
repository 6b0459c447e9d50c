import type { Words } from '../words'

export const moderate = {
  'moderate.block.photo': {
    fa: 'این عکس شاید خلاف قوانین کیورا باشد. عکس دیگری انتخاب کنید.',
    en: 'This photo may break Kivora’s rules. Choose another.',
  },
  'moderate.block.video': {
    fa: 'این ویدیو شاید خلاف قوانین کیورا باشد. ویدیوی دیگری انتخاب کنید.',
    en: 'This video may break Kivora’s rules. Choose another.',
  },
  'moderate.unchecked': {
    fa: 'بررسی روی این گوشی انجام نشد. دوباره امتحان کنید.',
    en: 'The check didn’t work on this phone. Please try again.',
  },
  'moderate.damaged': { fa: 'این فایل ویدیو باز نمی‌شود. ویدیوی دیگری انتخاب کنید.', en: 'This video file doesn’t open. Choose another.' },
  'moderate.unable': {
    fa: 'این گوشی نمی‌تواند عکس و ویدیو را بررسی کند، برای همین این پست فرستاده نمی‌شود.',
    en: 'This phone can’t check photos and videos, so this post can’t be published.',
  },
  'moderate.checking': { fa: 'در حال آماده‌سازی…', en: 'Getting ready…' },
} satisfies Words<'moderate'>
