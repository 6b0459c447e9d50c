/*
 * Labels muting and undoing it, and states its effect: card and posts disappear, messages still
 * arrive, and the other person is not told.
 */
import type { Words } from '../words'

export const mute = {
  'mute.cta': { fa: 'بی‌صدا کردن', en: 'Mute' },
  'mute.undo': { fa: 'باصدا کردن', en: 'Unmute' },
  'mute.body': {
    fa: 'کارت و پست‌های این شخص را دیگر نمی‌بینید، ولی پیام‌هایش می‌رسد. خودش خبردار نمی‌شود.',
    en: 'You won’t see their card or posts any more, but their messages still arrive. They won’t know.',
  },
  'mute.done': { fa: 'بی‌صدا شد', en: 'Muted' },
} satisfies Words<'mute'>
