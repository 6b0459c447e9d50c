/*
 * Supplies the birthday texts for two cases: the user's own birthday, with a present to take, and
 * a friend's, with a gift to send.
 */
import { BIRTHDAY_ABOUT_NOW } from '../phrases'
import type { Words } from '../words'

/**
 * `bday.mine.unsure` is for a request whose result is unknown, so it asks for another tap.
 * `bday.mine.taken` and `bday.mine.none` state a settled result and would mislead there.
 */
export const bday = {
  'bday.mine': { fa: 'تولدتان مبارک!', en: 'Happy birthday!' },
  'bday.mine.unsure': {
    fa: 'هنوز پاسخی نرسیده. برای گرفتن هدیه، دوباره بزنید.',
    en: 'No answer yet. Tap again to get your present.',
  },
  'bday.mine.sub': { fa: 'یک هدیهٔ کوچک از کیورا برای شما', en: 'A little something from Kivora' },
  'bday.mine.taken': { fa: 'هدیه‌تان را گرفتید. روز خوبی داشته باشید.', en: 'Your gift is yours. Have a lovely day.' },
  'bday.mine.none': {
    fa: 'الان هدیه‌ای برای گرفتن نیست. روز خوبی داشته باشید.',
    en: 'There’s no gift to take right now. Have a lovely day.',
  },
  'bday.mine.take': { fa: 'دریافت', en: 'Take' },

  // A friend's birthday.
  'bday.friend': BIRTHDAY_ABOUT_NOW,
  'bday.friend.sub': { fa: 'با یک هدیه خوشحالش کنید', en: 'A gift would make their day' },
  'bday.give': { fa: 'ارسال هدیهٔ تولد', en: 'Send a birthday gift' },
} satisfies Words<'bday'>
