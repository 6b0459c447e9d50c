import type { Words } from '../words'

export const profile = {
  'profile.foot': { fa: 'هر تغییری خودش ذخیره می‌شود.', en: 'Every change is saved by itself.' },
  'profile.sync.saving': { fa: 'در حال ذخیره…', en: 'Saving…' },
  'profile.sync.saved': { fa: 'ذخیره شد', en: 'Saved' },
  'profile.sync.rejected': {
    fa: 'یک مورد پذیرفته نشد؛ دلیلش زیر همان ردیف نوشته شده است.',
    en: 'One change wasn’t accepted: the reason is below it.',
  },
  'profile.sync.offline': {
    fa: 'ذخیره نشد. با برقراری اتصال، دوباره تلاش می‌شود.',
    en: 'Not saved. We’ll try again once you’re back online.',
  },

  'profile.verify.none': { fa: 'با یک سلفی کوتاه', en: 'With a short selfie' },
  'profile.verify.pending': { fa: 'در حال بررسی', en: 'Being reviewed' },
  'profile.verify.verified': { fa: 'تأیید شد', en: 'Verified' },
  'profile.verify.retry': { fa: 'یک بار دیگر امتحان کنید', en: 'Please try once more' },
  'profile.verify.rejected': { fa: 'پذیرفته نشد', en: 'Not accepted' },
} satisfies Words<'profile'>
