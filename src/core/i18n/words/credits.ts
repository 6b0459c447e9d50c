/*
 * Words for crediting other people's work in the app: what each piece is used for, its licence and
 * whether credit is required.
 */
import type { Words } from '../words'

/**
 * The table holds only the words around an entry. {name} and {licence} are filled in from outside,
 * and `credits.foot` tells the user that they stay untranslated, so don't add translations of them
 * here. `credits.required` and `credits.optional` are opposites, and the licence decides which one
 * fits. A new kind of borrowed work needs its own `credits.use.*` text in both languages.
 */
export const credits = {
  'credits.intro': {
    fa: 'بخشی از کیورا کار دیگران است. اینجا نوشته‌ایم هر کدام مال کیست و با چه مجوزی از آن استفاده می‌کنیم.',
    en: 'Part of Kivora is other people’s work. Here’s whose it is, and under which licence.',
  },
  'credits.required': { fa: 'با ذکر نام', en: 'Credit required' },
  'credits.optional': { fa: 'بی‌نیاز از ذکر نام', en: 'Credit not required' },
  'credits.licence': { fa: 'مجوز {name}: {licence}', en: 'Licence of {name}: {licence}' },
  'credits.use.app': { fa: 'پایهٔ برنامه', en: 'What the app is built on' },
  'credits.use.font': { fa: 'قلم فارسی برنامه', en: 'The app’s Persian font' },
  'credits.use.icons': { fa: 'آیکون‌ها', en: 'Icons' },
  'credits.use.map': { fa: 'نمایش نقشه', en: 'Drawing the map' },
  'credits.use.mapData': { fa: 'داده‌های نقشه', en: 'Map data' },
  'credits.use.mapTiles': { fa: 'قالب داده‌های نقشه', en: 'The map data’s format' },
  'credits.use.cities': { fa: 'نام و جای شهرها', en: 'Names and places of cities' },
  'credits.use.screening': { fa: 'بررسی عکس روی خود گوشی', en: 'Checking photos on the phone itself' },
  'credits.use.motion': { fa: 'انیمیشن‌ها', en: 'Animations' },
  'credits.use.video': { fa: 'آماده کردن ویدیو', en: 'Preparing videos' },
  'credits.use.phone': { fa: 'شناختن شمارهٔ تلفن', en: 'Reading phone numbers' },
  'credits.use.qr': { fa: 'کدهای QR', en: 'QR codes' },
  'credits.foot': {
    fa: 'نام‌ها و مجوزها را ترجمه نکرده‌ایم تا همان بمانند که هستند.',
    en: 'Names and licences aren’t translated, so that they stay what they are.',
  },
} satisfies Words<'credits'>
