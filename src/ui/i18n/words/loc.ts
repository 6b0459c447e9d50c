/*
 * Explains why Radar asks for a location, and offers to use it, retry or put it off. The three
 * promises tell people how their position is handled: stored as an area about 700 m across, exact
 * only on the device, and possible to turn off. They must change together with the code that
 * handles positions.
 */
import { LATER, LOCATION, TRY_AGAIN } from '../phrases'
import type { Words } from '../words'

export const loc = {
  'loc.title': LOCATION,
  'loc.body': {
    fa: 'رادار آدم‌های نزدیک شما را نشان می‌دهد. بدون موقعیت مکانی، نتیجه‌ها به کل کشور محدود می‌شود.',
    en: 'Radar shows the people near you. Without a location, results are limited to the whole country.',
  },
  'loc.promise.cell': {
    fa: 'به‌جای نقطهٔ دقیق، فقط محدوده‌ای حدود ۷۰۰ متری ثبت می‌شود.',
    en: 'Your position is rounded to an area about 700 m across, never a precise point.',
  },
  'loc.promise.exact': { fa: 'موقعیت دقیق شما هرگز از دستگاهتان بیرون نمی‌رود.', en: 'Your exact position never leaves your device.' },
  'loc.promise.off': { fa: 'هر وقت بخواهید، از تنظیمات خاموش می‌شود.', en: 'It can be turned off in settings at any time.' },
  'loc.cta': { fa: 'استفاده از موقعیت من', en: 'Use my location' },
  'loc.retry': TRY_AGAIN,
  'loc.skip': LATER,
} satisfies Words<'loc'>
