/*
 * Asks for location access and explains what is shared, with shared phrases for the title, retry
 * and skip labels.
 */
import { LATER, LOCATION, TRY_AGAIN } from '../phrases'
import type { Words } from '../words'

/**
 * The promises describe how positions are handled. If the rounding changes, the 700 m figure must
 * change in both languages, because it is plain text and not a placeholder.
 */
export const loc = {
  'loc.title': LOCATION,
  'loc.body': {
    fa: 'با موقعیت مکانی، رادار می‌تواند آدم‌های نزدیک شما را نشان دهد.',
    en: 'With your location, Radar can show the people near you.',
  },
  'loc.promise.cell': {
    fa: 'به‌جای نقطهٔ دقیق، فقط محدوده‌ای حدود ۷۰۰ متری ثبت می‌شود.',
    en: 'Your position is rounded to an area about 700 m across, never a precise point.',
  },
  'loc.promise.exact': { fa: 'موقعیت دقیق شما هرگز از دستگاهتان بیرون نمی‌رود.', en: 'Your exact position never leaves your device.' },
  'loc.promise.off': {
    fa: 'هر وقت بخواهید، از تنظیمات گوشی خاموش می‌شود.',
    en: 'You can turn it off in your phone’s settings at any time.',
  },
  'loc.cta': { fa: 'استفاده از موقعیت من', en: 'Use my location' },
  'loc.retry': TRY_AGAIN,
  'loc.skip': LATER,
} satisfies Words<'loc'>
