import type { Words } from '../words'

export const sponsor = {
  'sponsor.tier.small': { fa: 'یک چای', en: 'A cup of tea' },
  'sponsor.tier.mid': { fa: 'یک ناهار', en: 'A lunch' },
  'sponsor.tier.big': { fa: 'یک شب کار', en: 'A night’s work' },
} satisfies Words<'sponsor'>
