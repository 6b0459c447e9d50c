import type { Words } from '../words'

export const mute = {
  'mute.cta': { fa: 'پنهان کردن کارت و پست‌ها', en: 'Hide card and posts' },
  'mute.undo': { fa: 'نمایش دوباره', en: 'Show again' },
  'mute.body': { fa: 'پیام‌هایش همچنان می‌رسد. خودش خبردار نمی‌شود.', en: 'You’ll still get their messages. They won’t know.' },
  'mute.done': { fa: 'کارت و پست‌هایش پنهان شد', en: 'Card and posts hidden' },
} satisfies Words<'mute'>
