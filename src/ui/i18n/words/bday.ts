/*
 * Texts for a person's own birthday: the greeting, the line about a gift, the button that takes it
 * and the message once it is taken.
 */
import type { Words } from '../words'

export const bday = {
  'bday.mine': { fa: 'تولدتان مبارک!', en: 'Happy birthday!' },
  'bday.mine.sub': { fa: 'یک هدیهٔ کوچک از کیورا برای شما', en: 'A little something from Kivora' },
  'bday.mine.taken': { fa: 'هدیه‌تان را گرفتید. روز خوبی داشته باشید.', en: 'Your gift is yours. Have a lovely day.' },
  'bday.mine.take': { fa: 'دریافت', en: 'Take' },
} satisfies Words<'bday'>
