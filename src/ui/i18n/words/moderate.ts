import type { Words } from '../words'

export const moderate = {
  'moderate.block.photo': {
    fa: 'این عکس در کیورا جا ندارد. عکس دیگری انتخاب کنید.',
    en: 'This photo has no place on Kivora. Please choose another.',
  },
} satisfies Words<'moderate'>
