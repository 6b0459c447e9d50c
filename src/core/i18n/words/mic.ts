/*
 * Guides someone through microphone access for voice notes, with a separate title and body for
 * asking, ready, blocked and busy. A blocked microphone has two bodies under one title, since the
 * remedy lies in the phone's settings or in the browser's address bar.
 */
import { LATER } from '../phrases'
import type { Words } from '../words'

/**
 * Several English bodies say “it” and rely on the title above to name the microphone, so show each
 * pair together. The promise that nothing is recorded before the button is pressed binds the
 * recording code as well.
 */
export const mic = {
  'mic.ask.title': { fa: 'اجازهٔ میکروفون', en: 'May we use the microphone?' },
  'mic.ask.body': { fa: 'کیورا برای ضبط پیام صوتی به میکروفون نیاز دارد.', en: 'Kivora needs it to record voice notes.' },
  'mic.ask.promise': {
    fa: 'تا وقتی دکمهٔ ضبط را نزنید، چیزی ضبط نمی‌شود.',
    en: 'Nothing is recorded until you press the record button.',
  },
  'mic.ready.title': { fa: 'دسترسی به میکروفون روشن است', en: 'Microphone access is on' },
  'mic.ready.body': { fa: 'ضبط از همین‌جا شروع می‌شود.', en: 'You can start recording right here.' },
  'mic.blocked.title': { fa: 'میکروفون بسته است', en: 'The microphone is blocked' },
  'mic.blocked.body': {
    fa: 'اجازهٔ میکروفون در تنظیمات گوشی خاموش است. آن را برای کیورا روشن کنید و برگردید؛ از همین‌جا ادامه می‌دهید.',
    en: 'It’s switched off in your phone’s settings. Turn it on for Kivora, then come back and carry on from here.',
  },
  'mic.blocked.web': {
    fa: 'مرورگر میکروفون را بسته است. از نوار نشانی، اجازهٔ میکروفون این سایت را بدهید.',
    en: 'Your browser has blocked it. Allow this site’s microphone from the address bar.',
  },
  'mic.busy.title': { fa: 'میکروفون در دسترس نیست', en: 'The microphone isn’t available' },
  'mic.busy.body': {
    fa: 'میکروفون باز نمی‌شود. شاید دستگاه میکروفون ندارد یا برنامهٔ دیگری از آن استفاده می‌کند.',
    en: 'It doesn’t open. There may be none, or another app is using it.',
  },
  'mic.start': { fa: 'شروع ضبط', en: 'Start recording' },
  'mic.later': LATER,
} satisfies Words<'mic'>
