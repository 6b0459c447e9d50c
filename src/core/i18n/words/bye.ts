/*
 * Says goodbye in both languages to someone who signs out, leaves as a guest, makes the phone
 * forget them or deletes the account.
 */
import type { Words } from '../words'

/**
 * `bye.guest.body` and `bye.guest.lost` say opposite things about what stays on the phone, so the
 * choice must follow what really happened to it. The 7 days in `bye.delete.body` are plain text
 * and must match `del.server`; `bye.delete.guest` offers no way back.
 */
export const bye = {
  'bye.signOut.title': { fa: 'به امید دیدار', en: 'See you soon' },
  'bye.signOut.body': { fa: 'حسابتان سر جایش است.', en: 'Your account is safe.' },
  'bye.guest.title': { fa: 'به امید دیدار', en: 'See you soon' },
  'bye.guest.body': { fa: 'از همین گوشی که بیایید، حسابتان سر جایش است.', en: 'Your account stays on this phone.' },
  'bye.guest.lost': { fa: 'هرچه روی این گوشی داشتید پاک شد.', en: 'What you had on this phone is deleted.' },
  'bye.forget.title': { fa: 'خداحافظ', en: 'Goodbye' },
  'bye.forget.body': {
    fa: 'این گوشی دیگر شما را نمی‌شناسد. حسابتان سر جایش است.',
    en: 'This phone no longer knows you. Your account is safe.',
  },
  'bye.delete.title': { fa: 'خداحافظ، و ممنون', en: 'Goodbye, and thank you' },
  'bye.delete.guest': { fa: 'حساب مهمانتان حذف شد.', en: 'Your guest account is deleted.' },
  'bye.delete.body': { fa: 'حسابتان پنهان شد. تا ۷ روز می‌توانید برگردید.', en: 'Your account is hidden. You have 7 days to come back.' },
} satisfies Words<'bye'>
