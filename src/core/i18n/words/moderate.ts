/*
 * Explains the results of checking a photo or video on the phone before it is posted. Separate
 * texts cover a possible rule break, a check that did not run, a tool that did not download, a
 * damaged video and a phone that cannot check at all.
 */
import type { Words } from '../words'

/**
 * The two download failures differ in who acts next: unloaded says the app tries again by itself,
 * while unloaded.retry asks the user to. Showing the first without an automatic retry would leave
 * people waiting.
 */
export const moderate = {
  'moderate.block.photo': {
    fa: 'این عکس شاید خلاف قوانین کیورا باشد. عکسی واضح‌تر یا از فاصلهٔ دورتر انتخاب کنید.',
    en: 'This photo may break Kivora’s rules. Try a sharper one, or one from further away.',
  },
  'moderate.block.video': {
    fa: 'این ویدیو شاید خلاف قوانین کیورا باشد. ویدیوی دیگری انتخاب کنید.',
    en: 'This video may break Kivora’s rules. Choose another.',
  },
  'moderate.unchecked': {
    fa: 'بررسی روی این گوشی انجام نشد. دوباره امتحان کنید.',
    en: 'The check didn’t work on this phone. Please try again.',
  },
  'moderate.loading': { fa: 'در حال بارگذاری ابزار بررسی عکس…', en: 'Loading the photo check…' },
  'moderate.unloaded': {
    fa: 'ابزار بررسی عکس دریافت نشد. خودش دوباره امتحان می‌کند.',
    en: 'The photo check couldn’t be downloaded. It tries again by itself.',
  },
  'moderate.unloaded.retry': {
    fa: 'ابزار بررسی عکس دریافت نشد. با اینترنت بهتر دوباره امتحان کنید.',
    en: 'The photo check couldn’t be downloaded. Try again on a better connection.',
  },
  'moderate.damaged': { fa: 'این فایل ویدیو باز نمی‌شود. ویدیوی دیگری انتخاب کنید.', en: 'This video file doesn’t open. Choose another.' },
  'moderate.unable': {
    fa: 'این گوشی نمی‌تواند عکس و ویدیو را بررسی کند، برای همین این پست فرستاده نمی‌شود.',
    en: 'This phone can’t check photos and videos, so this post can’t be published.',
  },
  'moderate.checking': { fa: 'در حال آماده‌سازی…', en: 'Getting ready…' },
} satisfies Words<'moderate'>
