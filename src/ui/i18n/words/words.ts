import type { Words } from '../words'

export const words = {
  'words.blocked': { fa: 'این واژه‌ها خلاف قوانین کیوراست. عوضشان کنید.', en: 'The marked words break Kivora’s rules. Please change them.' },
  'words.blocked.name': {
    fa: 'این نام را همه می‌بینند و خلاف قوانین کیوراست. نام دیگری بنویسید.',
    en: 'Everyone sees this name, and it breaks Kivora’s rules. Try another.',
  },
  'words.blocked.request': {
    fa: 'پیام اول بدون لینک و حرف زشت فرستاده می‌شود.',
    en: 'Please keep links and insults out of a first message.',
  },
  'words.blocked.contact': { fa: 'راه تماس بیرون از کیورا را اینجا ننویسید.', en: 'Please don’t write contact details here.' },
} satisfies Words<'words'>
