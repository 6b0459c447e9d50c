import type { Words } from '../words'

export const words = {
  'words.blocked': { fa: 'این بخش در کیورا جا ندارد و فرستاده نمی‌شود.', en: 'This part has no place on Kivora and won’t be sent.' },
  'words.blocked.name': {
    fa: 'این نام روی کارت شما دیده می‌شود و در کیورا جا ندارد.',
    en: 'This name would show on your card, and it has no place on Kivora.',
  },
  'words.blocked.request': {
    fa: 'پیام اول بدون لینک و حرف زشت فرستاده می‌شود.',
    en: 'Please keep links and insults out of a first message.',
  },
  'words.blocked.contact': { fa: 'راه تماس بیرون از کیورا را اینجا ننویسید.', en: 'Please don’t write contact details here.' },
} satisfies Words<'words'>
