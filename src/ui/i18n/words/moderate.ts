import type { Words } from '../words'

export const moderate = {
  'moderate.block.photo': {
    fa: 'این عکس در کیورا جا ندارد. عکس دیگری انتخاب کنید.',
    en: 'This photo has no place on Kivora. Please choose another.',
  },
  'moderate.checking': { fa: 'در حال آماده‌سازی…', en: 'Getting ready…' },
} satisfies Words<'moderate'>
