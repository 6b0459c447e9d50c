/*
 * Names four distance bands in Persian and English, in kilometres and in short words.
 */
import { UNKNOWN } from '../phrases'
import type { Words } from '../words'

/**
 * Someone 4 km away falls under `mid`: “3–5 km”, or “Across town” in short. Only the short set has
 * a text for an unknown distance.
 */
export const distance = {
  'distance.near': { fa: 'کمتر از ۱ کیلومتر', en: 'Under 1 km' },
  'distance.close': { fa: '۱ تا ۳ کیلومتر', en: '1–3 km' },
  'distance.mid': { fa: '۳ تا ۵ کیلومتر', en: '3–5 km' },
  'distance.far': { fa: 'بیشتر از ۵ کیلومتر', en: 'Over 5 km' },

  // Short versions, for places with little space.
  'distance.short.near': { fa: 'نزدیک', en: 'Close by' },
  'distance.short.close': { fa: 'همین حوالی', en: 'Nearby' },
  'distance.short.mid': { fa: 'دورتر', en: 'Across town' },
  'distance.short.far': { fa: 'دور', en: 'Far' },
  'distance.short.unknown': UNKNOWN,
} satisfies Words<'distance'>
