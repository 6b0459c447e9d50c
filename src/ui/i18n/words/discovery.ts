/*
 * Labels the choice between the whole country and nearby, and explains two location failures:
 * access denied and no position available. Both messages offer a city as the way on, but only the
 * denial points to the settings.
 */
import type { Words } from '../words'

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
} satisfies Words<'discovery'>
