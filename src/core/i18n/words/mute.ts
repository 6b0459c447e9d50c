/*
 * Words the hiding of one person's card and posts.
 */
import type { Words } from '../words'

/**
 * Messages still arrive and the person is not told, which sets this apart from a block.
 */
export const mute = {
  'mute.cta': { fa: 'پنهان کردن کارت و پست‌ها', en: 'Hide card and posts' },
  'mute.undo': { fa: 'نمایش دوباره', en: 'Show again' },
  'mute.body': { fa: 'خودش خبردار نمی‌شود. پیام‌هایش همچنان می‌رسد.', en: 'They won’t know. You’ll still get their messages.' },
  'mute.done': { fa: 'کارت و پست‌هایش پنهان شد', en: 'Card and posts hidden' },
} satisfies Words<'mute'>
