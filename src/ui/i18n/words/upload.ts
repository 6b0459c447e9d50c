import type { Words } from '../words'

export const upload = {
  'upload.pill.squeezing': { fa: 'در حال آماده‌سازی', en: 'Getting ready' },
  'upload.pill.sending': { fa: 'در حال آپلود', en: 'Uploading' },
  'upload.pill.working': { fa: 'در حال انتشار', en: 'Publishing' },
  'upload.pill.review': { fa: 'در انتظار بررسی', en: 'Waiting for review' },
  'upload.pill.done': { fa: 'منتشر شد', en: 'Published' },
  'upload.pill.failed': { fa: 'ارسال نشد', en: 'Not sent' },
  'upload.pill.duplicate': { fa: 'قبلاً فرستاده شده', en: 'Already posted' },
  'upload.pill.duplicateWhat': { fa: 'این‌ها همین حالا در صفحهٔ شما هستند', en: 'These are on your page already' },
  'upload.pill.held': { fa: 'در صف انتشار', en: 'In the queue' },
  'upload.pill.heldWhat': { fa: 'با اشتراک طلایی همین حالا منتشر می‌شود', en: 'With gold it goes out right now' },
  'upload.pill.uncut': { fa: 'برش ویدیو روی این گوشی انجام نشد', en: 'This phone couldn’t cut the video' },
  'upload.pill.moment': { fa: 'یک لحظه', en: 'One moment' },
  'upload.pill.open': { fa: 'برای دیدن لمس کنید', en: 'Tap to see it' },
  'upload.pill.openMe': { fa: 'در تب «من» است', en: 'It’s in your tab' },
  'upload.pill.retry': { fa: 'برای تلاش دوباره لمس کنید', en: 'Tap to try again' },
  'upload.pill.drop': { fa: 'گذشتن از این پست', en: 'Give up this post' },
  'upload.retry': { fa: 'تلاش دوباره', en: 'Try again' },
} satisfies Words<'upload'>
