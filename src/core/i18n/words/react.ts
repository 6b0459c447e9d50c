/*
 * Names the reactions in Persian and English, sharing the word for a like with other screens.
 */
import { LIKE } from '../phrases'
import type { Words } from '../words'

/**
 * Keys name the reaction, not its wording: joy reads "Funny" and pray "Thanks".
 */
export const react = {
  'react.love': { fa: 'دوستش دارم', en: 'Love it' },
  'react.like': LIKE,
  'react.joy': { fa: 'خنده', en: 'Funny' },
  'react.fire': { fa: 'عالی', en: 'Great' },
  'react.mind': { fa: 'شگفت‌زده', en: 'Amazed' },
  'react.sad': { fa: 'ناراحت', en: 'Sad' },
  'react.pray': { fa: 'ممنون', en: 'Thanks' },
  'react.party': { fa: 'تبریک', en: 'Congratulations' },
  'react.more': { fa: 'واکنش‌های دیگر', en: 'Other reactions' },
} satisfies Words<'react'>
