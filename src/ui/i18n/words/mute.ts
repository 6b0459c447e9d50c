import type { Words } from '../words'

export const mute = {
  'mute.cta': { fa: 'بی‌صدا کردن', en: 'Mute' },
  'mute.undo': { fa: 'باصدا کردن', en: 'Unmute' },
  'mute.body': {
    fa: 'پست‌های این شخص را دیگر نمی‌بینید. خودش خبردار نمی‌شود.',
    en: 'You won’t see this person’s posts any more. They won’t know.',
  },
  'mute.done': { fa: 'بی‌صدا شد', en: 'Muted' },
} satisfies Words<'mute'>
