import type { Words } from '../words'

export const mute = {
  'mute.cta': { fa: 'بی‌صدا کردن', en: 'Mute' },
  'mute.undo': { fa: 'باصدا کردن', en: 'Unmute' },
  'mute.body': {
    fa: 'دیگر کارت و پست‌هایش را نمی‌بینید، ولی پیام‌هایش می‌رسد. خودش خبردار نمی‌شود.',
    en: 'You won’t see their card or posts, but you’ll get their messages. They won’t know.',
  },
  'mute.done': { fa: 'بی‌صدا شد', en: 'Muted' },
} satisfies Words<'mute'>
