/*
 * Labels the choice of a search area, the whole country, nearby or one city, and explains why a
 * location can't be used.
 */
import type { Words } from '../words'

/**
 * Both location errors offer a city instead, so the user can go on without a location; `denied`
 * points to the settings, while `unavailable` suggests another try. `discovery.privacy` is a
 * promise to users that whatever draws people on the map has to keep.
 */
export const discovery = {
  'discovery.country': { fa: 'کل ایران', en: 'Across Iran' },
  'discovery.nearby': { fa: 'نزدیک من', en: 'Near me' },
  'discovery.location.denied': {
    fa: 'دسترسی به موقعیت مکانی رد شد. از تنظیمات روشنش کنید یا یک شهر انتخاب کنید.',
    en: 'Location access was denied. Turn it on in settings, or pick a city instead.',
  },
  'discovery.location.unavailable': {
    fa: 'موقعیت مکانی در دسترس نیست. دوباره امتحان کنید یا یک شهر انتخاب کنید.',
    en: 'Location is unavailable. Try again, or pick a city instead.',
  },
  'discovery.title': { fa: 'محدودهٔ جستجو', en: 'Search area' },
  'discovery.country.sub': { fa: 'پیش‌فرض، بدون محدودیت شهر', en: 'Default — no city limit' },
  'discovery.city': { fa: 'انتخاب شهر', en: 'Pick a city' },
  'discovery.city.sub': { fa: 'تهران، شیراز، مشهد و شهرهای بزرگ دیگر', en: 'Tehran, Shiraz, Mashhad and other major cities' },
  'discovery.privacy': { fa: 'جای دقیق شما هرگز روی نقشه نمی‌آید.', en: 'Your exact spot never shows on the map.' },
} satisfies Words<'discovery'>
