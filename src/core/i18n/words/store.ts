import type { Words } from '../words'

/** Free coins for watching a video. */
export const store = {
  'store.free.title': { fa: '{n} سکهٔ رایگان', en: '{n|free coin|free coins}' },
  'store.free.sub': { fa: 'یک ویدیو ببینید · تا {n} بار دیگر', en: 'Watch a video · up to {n} more' },
  'store.free.sub.unlimited': { fa: 'یک ویدیو ببینید', en: 'Watch a video' },
  'store.free.done': { fa: 'سکه‌های رایگان امروز تمام شد', en: 'Today’s free coins are gone' },
  'store.free.late': { fa: 'سکه‌های ویدیو هنوز نرسیده‌اند', en: 'Your coins aren’t here yet' },
  'store.free.late.body': {
    fa: 'اگر سهم امروزتان تمام نشده باشد، کمی بعد به موجودی‌تان اضافه می‌شوند.',
    en: 'They’ll arrive in a while, unless you’ve already had today’s share.',
  },
  'store.free.tomorrow': { fa: 'فردا دوباره هست', en: 'Back tomorrow' },
} satisfies Words<'store'>
