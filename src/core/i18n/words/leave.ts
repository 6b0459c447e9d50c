import type { Words } from '../words'

/** Data that exists only on this phone when the user signs out. */
export const leave = {
  'leave.sending': { fa: 'چیزهایی را که مانده می‌فرستیم…', en: 'Sending what’s still waiting…' },
  'leave.left': {
    fa: 'این‌ها شاید فقط در همین گوشی باشند و با خروج پاک می‌شوند:',
    en: 'These may be only on this phone. Leaving deletes them:',
  },
  'leave.joined': {
    fa: 'اگر این ایمیل از قبل حساب دارد، دو حساب یکی می‌شوند و این‌ها پاک می‌شوند:',
    en: 'If this address already has an account, the two become one, and these are deleted:',
  },
  'leave.anyway': { fa: 'خروج و حذف', en: 'Leave anyway' },
  'leave.stay': { fa: 'فعلاً می‌مانم', en: 'Stay for now' },

  'leave.next': { fa: 'به حساب {name} می‌روید؟', en: 'Switch to {name}’s account?' },
  'leave.next.new': { fa: 'به حساب تازه‌تان می‌روید؟', en: 'Switch to your new account?' },
  'leave.next.guest': { fa: 'مهمان وارد می‌شوید؟', en: 'Continue as a guest?' },
  'leave.guest': {
    fa: 'آنچه تا حالا جمع کرده‌اید در حساب مهمان می‌ماند. برای برگشتن به آن، از حساب خارج شوید و روی همین گوشی «{way}» را بزنید.',
    en: 'What you’ve collected so far stays in your guest account. To get back to it, sign out and tap “{way}” on this phone.',
  },

  'leave.unseen': { fa: 'شاید چیزهای دیگری که بدون اینترنت دیده نمی‌شوند', en: 'Perhaps more, which can’t be checked offline' },
  'leave.messages': { fa: '{n} پیام فرستاده‌نشده', en: '{n|unsent message|unsent messages}' },
  'leave.blocks': { fa: '{n} مسدودسازی یا گزارش', en: '{n|block or report|blocks and reports}' },
  'leave.purchases': {
    fa: '{n} خرید یا جایزه که شاید هنوز ثبت نشده',
    en: '{n|purchase or reward that may not have gone through|purchases and rewards that may not have gone through}',
  },
  'leave.deeds': { fa: '{n} کار دیگر، مثل لایک یا دنبال‌کردن', en: '{n|other change, such as a like|other changes, such as likes}' },
  'leave.settings': { fa: '{n} تنظیم', en: '{n|setting|settings}' },
  'leave.profile': { fa: '{n} تغییر در پروفایل', en: '{n|profile change|profile changes}' },
  'leave.uploads': { fa: '{n} پست در راه انتشار', en: '{n|post on its way|posts on their way}' },
  'leave.comments': { fa: '{n} نظر فرستاده‌نشده', en: '{n|unsent comment|unsent comments}' },
  'leave.tickets': { fa: '{n} پیام به پشتیبانی', en: '{n|message to support|messages to support}' },
  'leave.chats': { fa: '{n} پیام نیمه‌کاره', en: '{n|unfinished message|unfinished messages}' },
  'leave.drafts': { fa: '{n} پیش‌نویس پست', en: '{n|post draft|post drafts}' },
  'leave.forms': { fa: '{n} متن نیمه‌کاره', en: '{n|unfinished text|unfinished texts}' },
} satisfies Words<'leave'>
