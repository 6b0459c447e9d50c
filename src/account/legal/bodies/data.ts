/*
 * Builds the retention and deletion policy as one constant object: a short summary and a flat list
 * of blocks, each written in Persian and English. The doc* helpers are called while the array
 * literal is evaluated, so the whole document exists once the module has loaded and nothing is
 * computed later. The list goes from lifetimes per kind of data, through deleting an account and
 * what outlives it, to getting a copy and correcting mistakes. The privacy address is imported and
 * placed into both languages from one constant, so the two texts can't name different mailboxes.
 * The LegalDoc import is type-only and leaves no runtime dependency on legalDocs.
 */
import { PRIVACY_MAIL } from '#/core/build/addresses'
import { docHeading, docItem, docNote, docParagraph, docRow, docWarning } from '#/core/text/docBlocks'
import type { LegalDoc } from '../legalDocs'

/**
 * The periods are prose and enforce nothing, so changing a number here changes the promise and not
 * any behaviour. Deletion reads as a timeline: hidden on day 0, signing in on day 5 restores the
 * account, on day 8 it can't, and backups follow within 30 days. Guest accounts are the exception,
 * stated both in the summary and in the 7-day item. The four items under "What remains" reuse row
 * labels from the first section word for word, which lets a reader look up their periods; rename a
 * label in both places. The selfie's 30 days also appear in the privacy document.
 */
export default {
  summary: {
    fa: 'هر نوع داده عمر مشخصی دارد. حسابی که حذف کنید بی‌درنگ پنهان می‌شود. اگر حساب مهمان نباشد، ۷ روز فرصت برگشت دارید و بعد داده‌ها پاک می‌شوند.',
    en: 'Every kind of data has a set lifetime. An account that you delete is hidden at once. Unless it is a guest account, you have 7 days to come back, and then the data is erased.',
  },
  blocks: [
    docHeading('هر داده چقدر می‌ماند', 'How long data lives'),
    docRow('اطلاعات حساب', 'Account data', 'تا وقتی حساب فعال است', 'While the account is active'),
    docRow('پروفایل و عکس‌ها', 'Profile and photos', 'تا وقتی حساب فعال است', 'While the account is active'),
    docRow('سلفی تأیید عکس', 'Verification selfie', 'حداکثر ۳۰ روز پس از نتیجه', 'Up to 30 days after the decision'),
    docRow(
      'شهر',
      'City',
      'تا وقتی عوض یا خاموشش کنید؛ روی پست‌ها تا وقتی آن را بردارید',
      'Until you change it or turn it off; on posts, until you remove it',
    ),
    docRow('مختصات دقیق', 'Precise coordinates', 'هرگز ذخیره نمی‌شود', 'Never stored'),
    docRow('پیام‌ها', 'Messages', 'تا وقتی حساب فعال است', 'While the account is active'),
    docRow('گزارش‌ها و سوابق بررسی', 'Reports and moderation records', '۲ سال', '2 years'),
    docRow('سوابق امنیتی', 'Security logs', '۹۰ روز', '90 days'),
    docRow('سوابق مالی', 'Financial records', 'تا زمانی که قانون مالیات بخواهد', 'As long as tax law requires'),
    docRow('سوابق رضایت', 'Consent records', 'حداکثر ۲ سال پس از حذف حساب', 'Up to 2 years after the account is deleted'),
    docNote(
      'عکس، پست و پیام خودتان را زودتر از این هم می‌توانید پاک کنید.',
      'You can delete your own photos, posts and messages sooner than that.',
    ),

    docHeading('حذف حساب', 'Deleting your account'),
    docParagraph(
      'به «تنظیمات ← حریم خصوصی ← حذف حساب» بروید، دلیلتان را انتخاب کنید و نام کاربری‌تان را برای تأیید بنویسید.',
      'Go to Settings → Privacy → Delete account, choose a reason, and type your username to confirm.',
    ),
    docItem('**بی‌درنگ:** حسابتان از دید همه پنهان می‌شود.', '**At once:** your account is hidden from everyone.'),
    docItem(
      '**تا ۷ روز:** اگر دوباره وارد شوید، حساب برمی‌گردد. فقط حساب مهمان را نمی‌شود برگرداند.',
      '**For 7 days:** sign in again and you have it back. Only a guest account can’t be brought back.',
    ),
    docItem('**پس از ۷ روز:** داده‌ها حذف می‌شوند و راه برگشتی نیست.', '**After 7 days:** the data is deleted, and there is no way back.'),
    docItem('**تا ۳۰ روز:** از نسخه‌های پشتیبان هم پاک می‌شوند.', '**Within 30 days:** it is gone from our backups too.'),

    docHeading('چه چیزی می‌ماند', 'What remains'),
    docParagraph(
      'نظرهایتان دربارهٔ بازی‌ها و ایده‌هایتان برای بازی تازه بدون نامتان می‌مانند. این‌ها هم به حکم قانون یا برای امنیت دیگران تا پایان مدتشان می‌مانند:',
      'Your reviews of games and your ideas for new ones stay without your name. The law, or the safety of others, asks us to keep these until their time is up:',
    ),
    docItem('گزارش‌ها و سوابق بررسی', 'Reports and moderation records'),
    docItem('سوابق امنیتی', 'Security logs'),
    docItem('سوابق مالی', 'Financial records'),
    docItem('سوابق رضایت', 'Consent records'),
    docWarning(
      'اگر دربارهٔ محتوایی گزارش ایمنی بازی در جریان باشد، آن محتوا تا پایان بررسی نگه داشته می‌شود.',
      'Content that is tied to an open safety report is kept until the report is resolved.',
    ),

    docHeading('گرفتن نسخه‌ای از داده‌ها', 'Getting a copy of your data'),
    docParagraph(
      `به ${PRIVACY_MAIL} ایمیل بزنید و شماره یا ایمیلی را که با آن وارد کیورا می‌شوید بنویسید تا مطمئن شویم خودتان هستید. نسخه حداکثر تا ۳۰ روز آماده می‌شود و لینک دریافتش ۷ روز کار می‌کند.`,
      `Write to ${PRIVACY_MAIL} and name the number or email address that you sign in with, so that we can make sure it is you. The copy is ready within 30 days, and its link works for 7 days.`,
    ),
    docNote('در برنامه دکمه‌ای برای این کار نیست.', 'The app has no button for this.'),

    docHeading('اصلاح داده‌ها', 'Correcting your data'),
    docParagraph(
      'بیشتر داده‌ها را خودتان در پروفایل اصلاح می‌کنید. اگر تاریخ تولدتان پذیرفته نشد، اصلاحش را از پشتیبانی بخواهید، چون شرط سن به آن وابسته است.',
      'Most of it you can correct yourself in your profile. If your date of birth isn’t accepted, ask support to correct it: the age limit depends on it.',
    ),
  ],
} satisfies LegalDoc
