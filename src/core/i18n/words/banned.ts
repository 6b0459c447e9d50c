/*
 * Words for an account that has been closed, in Persian and English: how long the closing lasts,
 * why, and what the user can still do, such as appealing, asking for deletion by mail or signing
 * out.
 */
import type { Words } from '../words'

/**
 * `banned.until` needs a value for {until}, while `banned.forever` takes none, so a closing
 * without an end must use the second. `banned.noAppeal` contradicts the `banned.appeal.*` texts,
 * so show one or the other. `banned.appeal.refused` names an earlier appeal only as a possible
 * cause, so it also fits other refusals.
 */
export const banned = {
  'banned.title': { fa: 'حساب شما بسته شده است', en: 'Your account is closed' },
  'banned.until': { fa: 'تا {until}', en: 'Until {until}' },
  'banned.forever': { fa: 'برای همیشه', en: 'For good' },
  'banned.reasonLabel': { fa: 'دلیل', en: 'Reason' },
  'banned.atLabel': { fa: 'تاریخ', en: 'Date' },
  'banned.noAppeal': {
    fa: 'این تصمیم نهایی است و اعتراض به آن پذیرفته نمی‌شود.',
    en: 'This decision is final and can’t be appealed.',
  },
  'banned.appeal.label': { fa: 'فکر می‌کنید اشتباه شده؟', en: 'Do you think this is a mistake?' },
  'banned.appeal.ph': { fa: 'برایمان بنویسید چه شد…', en: 'Tell us what happened…' },
  'banned.appeal.send': { fa: 'ارسال اعتراض', en: 'Send appeal' },
  'banned.appeal.note': { fa: 'یک نفر از تیم کیورا آن را می‌خواند.', en: 'Someone from the Kivora team will read it.' },
  'banned.appeal.refused': {
    fa: 'این اعتراض پذیرفته نشد. شاید قبلاً یکی فرستاده‌اید.',
    en: 'This appeal wasn’t accepted. You may have sent one already.',
  },
  'banned.appeal.sent': { fa: 'اعتراض شما رسید. در حال بررسی است.', en: 'We have your appeal and are looking into it.' },
  'banned.delete': { fa: 'برای حذف حساب و داده‌هایتان به {mail} بنویسید.', en: 'To delete your account and its data, write to {mail}.' },
  'banned.signIn': { fa: 'برگشت به صفحهٔ ورود', en: 'Back to sign-in' },
  'banned.signOut': { fa: 'خروج از حساب', en: 'Sign out' },
} satisfies Words<'banned'>
