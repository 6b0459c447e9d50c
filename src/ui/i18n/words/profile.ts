import type { Words } from '../words'

export const profile = {
  'profile.photo.n': { fa: 'عکس {n}', en: 'Photo {n}' },
  'profile.changePhoto': { fa: 'عوض کردن عکس', en: 'Change photo' },
  'profile.about': { fa: 'دربارهٔ شما', en: 'About you' },
  'profile.bio': { fa: 'معرفی', en: 'Intro' },
  'profile.bio.placeholder': { fa: 'یک خط دربارهٔ خودتان', en: 'One line about you' },
  'profile.account': { fa: 'حساب', en: 'Account' },
  'profile.row.interests': { fa: 'علاقه‌ها', en: 'Interests' },
  'profile.row.place': { fa: 'کجا دیده می‌شوید', en: 'Where you show up' },
  'profile.row.verify': { fa: 'تأیید عکس', en: 'Photo verification' },
  'profile.empty': { fa: 'خالی', en: 'Empty' },
  'profile.ageLine': { fa: '{date} · {n} ساله', en: '{date} · {n} years old' },
  'profile.interestCount': { fa: '{n} از {max}', en: '{n} of {max}' },
  'profile.rejected.birth': {
    fa: 'این تاریخ پذیرفته نشد. سن باید میان ۱۸ و ۱۰۰ سال باشد.',
    en: 'This date wasn’t accepted. Your age must be between 18 and 100.',
  },
  'profile.rejected.name': { fa: 'این نام پذیرفته نشد.', en: 'This name wasn’t accepted.' },
  'profile.rejected.bio': { fa: 'این معرفی پذیرفته نشد.', en: 'This intro wasn’t accepted.' },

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
  'profile.badge.have': { fa: 'این نشان را شما هم دارید', en: 'You have this one too' },
  'profile.badge.you': { fa: 'پیشرفت شما', en: 'Your progress' },
} satisfies Words<'profile'>
