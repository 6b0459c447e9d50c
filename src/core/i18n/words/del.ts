/*
 * Holds the texts for deleting an account: the reason for leaving, the typed confirmation, the
 * warnings about what is lost and the outcome of the request. Guests get different promises from
 * other users, since a guest account can't be restored, while the other kind is hidden at once and
 * can come back within 7 days.
 */
import type { Words } from '../words'

/**
 * {handle} in `del.confirm.body` is what the user must type. When `del.word` takes its place, the
 * expected answer differs by language, “delete” in English and «حذف» in Persian, so compare with
 * the word of the language shown. `del.failed` leaves open whether the account is gone, while
 * `del.refused` states that it isn't. `del.recovery` belongs before the deletion, while a recovery
 * email can still be added.
 */
export const del = {
  'del.why': { fa: 'چرا می‌روید؟', en: 'Why are you leaving?' },
  'del.reason.found': { fa: 'کسی را که می‌خواستم پیدا کردم', en: 'I’ve found someone' },
  'del.reason.nobody': { fa: 'کسی را پیدا نکردم', en: 'I didn’t find anyone' },
  'del.reason.harassment': { fa: 'مزاحمم شدند', en: 'People bothered me' },
  'del.reason.noise': { fa: 'اعلان‌ها زیاد بود', en: 'Too many notifications' },
  'del.reason.privacy': { fa: 'نگران حریم خصوصی‌ام هستم', en: 'I’m worried about my privacy' },
  'del.reason.price': { fa: 'گران است', en: 'It costs too much' },
  'del.reason.other': { fa: 'دلیل دیگری دارم', en: 'Something else' },
  'del.reason.otherPlaceholder': { fa: 'در یک جمله بنویسید…', en: 'Tell us in a sentence…' },
  'del.confirm.head': { fa: 'برای اطمینان', en: 'To be sure' },
  'del.confirm.body': { fa: 'این را بنویسید: {handle}', en: 'Type this: {handle}' },
  // The word to type if the user has neither a username nor a name.
  'del.word': { fa: 'حذف', en: 'delete' },
  'del.server': {
    fa: 'همان لحظه از دید همه پنهان می‌شوید و تا ۷ روز می‌توانید برگردید.',
    en: 'You’re hidden at once, and you have 7 days to come back.',
  },
  // For guests, in place of the texts that promise a way back.
  'del.guest': { fa: 'حساب مهمان برنمی‌گردد', en: 'A guest account can’t be brought back' },
  'del.guest.warn': {
    fa: 'حساب مهمان را بعد از حذف نمی‌شود برگرداند: گفتگوها، پست‌ها، سکه‌ها و الماس‌هایتان از دست می‌رود. اگر فقط استراحت می‌خواهید، کارتتان را پنهان کنید تا دیگر در «اطراف» نشانتان ندهیم.',
    en: 'A deleted guest account can’t be brought back: your chats, posts, coins and gems are gone. If you only need a break, hide your card instead, and we stop showing you in Around.',
  },
  'del.recovery': {
    fa: 'اگر پشیمان شوید، با شماره‌تان نمی‌توانید کد بگیرید و برگردید. اول یک ایمیل بازیابی اضافه کنید.',
    en: 'If you change your mind, you can’t get a code with your number to come back. Add a recovery email first.',
  },
  'del.busy': { fa: 'در حال حذف…', en: 'Deleting…' },
  'del.failed': {
    fa: 'معلوم نیست حسابتان حذف شده باشد. دوباره امتحان کنید.',
    en: 'We don’t know if your account was deleted. Try again.',
  },
  'del.refused': {
    fa: 'نتوانستیم حسابتان را حذف کنیم. به پشتیبانی بنویسید.',
    en: 'We couldn’t delete your account. Write to support.',
  },
} satisfies Words<'del'>
