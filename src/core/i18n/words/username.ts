import { UNSURE_PAID } from '../phrases'
import type { Words } from '../words'

export const username = {
  'username.title': { fa: 'نام کاربری', en: 'Username' },
  'username.rule': {
    fa: '۳ تا ۲۰ حرف انگلیسی، عدد یا خط زیر (_) که با حرف شروع شود',
    en: '3 to 20 letters from a to z, numbers or _, starting with a letter',
  },
  'username.free': { fa: 'این نام آزاد است', en: 'This username is available' },
  'username.save': { fa: 'ثبت', en: 'Save' },
  'username.warning': {
    fa: 'همه نام کاربری‌تان را می‌بینند و هر سی روز فقط یک بار می‌توانید عوضش کنید.',
    en: 'Everyone can see your username, and you can change it only once every thirty days.',
  },

  'username.err.short': { fa: 'کوتاه است. دست‌کم ۳ حرف بنویسید.', en: 'Too short. Use at least 3 characters.' },
  'username.err.long': { fa: 'بلند است. حداکثر ۲۰ حرف بنویسید.', en: 'Too long. Use 20 characters at most.' },
  'username.err.shape': {
    fa: 'فقط حرف انگلیسی، عدد و خط زیر (_) بنویسید و با حرف شروع کنید.',
    en: 'Use only letters from a to z, numbers and _, and start with a letter.',
  },
  'username.err.words': { fa: 'این نام مناسب نیست. نام دیگری بنویسید.', en: 'This username isn’t suitable. Try another.' },
  'username.err.reserved': { fa: 'این نام در دسترس نیست. نام دیگری بنویسید.', en: 'This username isn’t available. Try another.' },
  'username.err.taken': { fa: 'این نام گرفته شده است. نام دیگری بنویسید.', en: 'This username is taken. Try another.' },
  'username.err.unsure': UNSURE_PAID,
  'username.err.cooldown': {
    fa: 'نام کاربری هر سی روز فقط یک بار عوض می‌شود. بعداً دوباره امتحان کنید.',
    en: 'A username can change only once every thirty days. Try again later.',
  },

  'username.buy': { fa: 'خرید با {n} الماس', en: 'Buy for {n|gem|gems}' },
  'username.priced': { fa: 'نام کاربری {tier}', en: '{tier} username' },
  'username.tier.special': { fa: 'ویژه', en: 'Special' },
  'username.shelf': { fa: 'نام‌های ویژه', en: 'Special usernames' },
  'username.shelf.sub': { fa: 'کوتاه و کمیاب؛ با الماس مال شما می‌شوند', en: 'Short and rare. Gems make one yours.' },
} satisfies Words<'username'>
