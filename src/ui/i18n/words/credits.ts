/*
 * Frames a list of other people's work: an introduction, a label for whether credit is required or
 * not, and a closing line saying that names and licences stay untranslated.
 */
import type { Words } from '../words'

export const credits = {
  'credits.intro': {
    fa: 'بخشی از کیورا کار دیگران است. اینجا نوشته‌ایم هر کدام مال کیست و با چه مجوزی از آن استفاده می‌کنیم.',
    en: 'Part of Kivora is other people’s work. Here’s whose it is, and under which licence.',
  },
  'credits.required': { fa: 'با ذکر نام', en: 'Credit required' },
  'credits.optional': { fa: 'بی‌نیاز از ذکر نام', en: 'Credit not required' },
  'credits.foot': {
    fa: 'نام‌ها و مجوزها را ترجمه نکرده‌ایم تا همان بمانند که هستند.',
    en: 'Names and licences aren’t translated, so that they stay what they are.',
  },
} satisfies Words<'credits'>
