/*
 * Holds the Persian and English wording for a person's password, two-step sign-in, recovery codes
 * and list of devices. It is plain data: nothing here picks a language or looks at an account, so
 * the code that reads it has to choose the key that fits the state and supply the values named in
 * braces. Several keys describe the same thing in different states, such as on, off, wrong or
 * removed. `satisfies` checks the object against `Words<'security'>` when compiling but keeps the
 * object's own inferred type, so the exact key names stay known to code that uses `typeof
 * security`.
 */
import type { Words } from '../words'

/**
 * Some wording states rules that live elsewhere and must change with them: at least 8 characters,
 * ten recovery codes, each usable once. The 8 is typed twice, in Persian digits in `fa` and Latin
 * ones in `en`. `security.recovery.left` takes its total as a value instead, so 3 of 10 reads "3
 * of 10 left", while `security.totp.recoveryHint` spells out "ten" and needs editing by hand. The
 * two `lost` texts cover an unknown outcome, not a refusal: the one for recovery codes warns that
 * the earlier codes may already be dead, since making new ones replaces them.
 */
export const security = {
  'security.password': { fa: 'رمز', en: 'Password' },
  'security.password.none': { fa: 'رمز ندارید و با کد وارد می‌شوید', en: 'None. You sign in with a code.' },
  'security.password.set': { fa: 'هم با رمز وارد می‌شوید، هم با کد', en: 'You can sign in with it or with a code' },
  'security.password.legacy': { fa: 'رمز نسخهٔ قبلی هنوز کار می‌کند', en: 'Your password from the previous version still works' },
  // For accounts without an email address or phone number, to which no code can be sent.
  'security.password.none.alone': {
    fa: 'رمز ندارید و حسابتان فقط روی همین گوشی باز می‌شود',
    en: 'None. Your account opens only on this phone.',
  },
  'security.password.set.alone': { fa: 'با نام کاربری و رمز وارد می‌شوید', en: 'You sign in with it and your username' },
  'security.password.note.alone': {
    fa: 'رمز اختیاری است. برای روزی که فراموشش کنید، یک ایمیل هم اضافه کنید تا بتوانید کد بگیرید.',
    en: 'A password is optional. In case you forget it, add an email too, so that you can get a code.',
  },
  'security.password.add': { fa: 'گذاشتن رمز', en: 'Set a password' },
  'security.password.change': { fa: 'تغییر رمز', en: 'Change password' },
  'security.password.save': { fa: 'ثبت رمز', en: 'Save password' },
  'security.password.remove': { fa: 'حذف رمز', en: 'Remove password' },
  'security.password.current': { fa: 'رمز فعلی', en: 'Current password' },
  'security.password.new': { fa: 'رمز تازه', en: 'New password' },
  'security.password.confirm': { fa: 'تکرار رمز تازه', en: 'Repeat the new password' },
  'security.password.rule': { fa: 'دست‌کم ۸ حرف، عدد یا علامت', en: 'At least 8 characters' },
  'security.password.mismatch': { fa: 'این دو رمز یکی نیستند. دوباره بنویسید.', en: 'The two passwords don’t match. Type them again.' },
  'security.password.wrong': {
    fa: 'رمز فعلی درست نیست. اگر یادتان نیست، به پشتیبانی بنویسید.',
    en: 'Wrong current password. If you’ve forgotten it, write to support.',
  },
  'security.password.weak': {
    fa: 'این رمز را راحت می‌شود حدس زد. رمز بلندتری بنویسید.',
    en: 'This password is easy to guess. Choose a longer one.',
  },
  'security.attempts': {
    fa: 'چند بار پشت سر هم اشتباه شد. چند دقیقه صبر کنید و دوباره امتحان کنید.',
    en: 'Too many tries. Wait a few minutes, then try again.',
  },
  'security.state': {
    fa: 'این تنظیم در این فاصله تغییر کرده است. برای دیدن وضعیت تازه، این صفحه را ببندید.',
    en: 'This has changed in the meantime. Close this to see how it is now.',
  },
  'security.password.note': {
    fa: 'رمز اختیاری است. اگر فراموشش کنید، با کد وارد می‌شوید.',
    en: 'A password is optional. If you forget it, sign in with a code.',
  },
  'security.lost': {
    fa: 'معلوم نیست تغییر انجام شده باشد. دوباره امتحان کنید.',
    en: 'We don’t know if the change was made. Try again.',
  },
  'security.password.saved': { fa: 'رمزتان ثبت شد', en: 'Password saved' },
  'security.password.removed': { fa: 'رمزتان حذف شد', en: 'Password removed' },

  'security.totp': { fa: 'ورود دومرحله‌ای', en: 'Two-step sign-in' },
  'security.totp.off': { fa: 'خاموش است', en: 'Off' },
  'security.totp.on': {
    fa: 'روشن است. برای ورود با رمز روی گوشی تازه، کد برنامهٔ رمزساز هم لازم است.',
    en: 'On. On a new phone, your password also needs a code from your authenticator app.',
  },
  'security.totp.enable': { fa: 'روشن کردن', en: 'Turn on' },
  'security.totp.disable': { fa: 'خاموش کردن', en: 'Turn off' },
  'security.totp.scan': {
    fa: 'این تصویر را با برنامهٔ رمزساز اسکن کنید. اگر برنامه روی همین گوشی است، کلید زیر را در آن وارد کنید.',
    en: 'Scan this picture with your authenticator app. If the app is on this phone, enter the key below in it.',
  },
  'security.totp.code': { fa: 'کد برنامهٔ رمزساز را وارد کنید', en: 'Enter the code from your authenticator app' },
  'security.totp.wrong': {
    fa: 'کد درست نیست. کدی را که همین حالا در برنامه می‌بینید وارد کنید. اگر باز هم نشد، ساعت گوشی را روی تنظیم خودکار بگذارید.',
    en: 'Wrong code. Enter the one the app shows now. If it fails again, set your phone’s clock to automatic.',
  },
  'security.totp.enabled': { fa: 'ورود دومرحله‌ای روشن شد', en: 'Two-step sign-in is on' },
  'security.totp.disabled': { fa: 'ورود دومرحله‌ای خاموش شد', en: 'Two-step sign-in is off' },
  'security.totp.locked': {
    fa: 'حسابتان به پنل مدیریت دسترسی دارد، پس ورود دومرحله‌ای باید روشن بماند.',
    en: 'Your account can open the admin panel, so two-step sign-in has to stay on.',
  },
  'security.totp.recoveryHint': {
    fa: 'این کد فقط همراه رمز خواسته می‌شود، نه وقتی با کد ایمیل وارد می‌شوید. ده کد بازیابی هم می‌گیرید تا اگر برنامهٔ رمزساز را از دست دادید، با یکی از آن‌ها ورود دومرحله‌ای را خاموش کنید.',
    en: 'It protects signing in with a password, not with a code sent by email. It comes with ten recovery codes. If you lose the authenticator app, use one of them to turn this off.',
  },
  'security.totp.useRecovery': { fa: 'کد بازیابی دارم', en: 'Use a recovery code' },
  'security.totp.useApp': { fa: 'برنامهٔ رمزساز دارم', en: 'Use the authenticator app' },
  'security.totp.recoveryLabel': { fa: 'کد بازیابی', en: 'Recovery code' },
  'security.totp.recoveryWrong': {
    fa: 'این کد درست نیست یا قبلاً از آن استفاده کرده‌اید. کد دیگری بنویسید.',
    en: 'Wrong code, or you’ve used it before. Try another.',
  },

  'security.recovery': { fa: 'کدهای بازیابی', en: 'Recovery codes' },
  'security.recovery.left': { fa: '{n} کد از {total} کد مانده', en: '{n} of {total} left' },
  'security.recovery.low': { fa: 'فقط {n} کد مانده؛ کدهای تازه بسازید', en: 'Only {n} left. Make new ones.' },
  'security.recovery.none': { fa: 'کدی نمانده؛ کدهای تازه بسازید', en: 'None left. Make new ones.' },
  'security.recovery.new': { fa: 'ساختن کدهای تازه', en: 'Make new codes' },
  'security.recovery.lost': {
    fa: 'شاید کدهای قبلی دیگر کار نکنند. دوباره امتحان کنید تا کدهای تازه را ببینید.',
    en: 'Your earlier codes may no longer work. Try again to see new ones.',
  },
  'security.recovery.made': { fa: 'کدهای تازه ساخته شد', en: 'New codes made' },
  'security.recovery.title': { fa: 'کدهای بازیابی شما', en: 'Your recovery codes' },
  'security.recovery.intro': {
    fa: 'اگر برنامهٔ رمزساز را از دست بدهید، هنگام ورود یا در «تنظیمات ← امنیت» یکی از این کدها را به‌جای کد آن وارد کنید. هر کد فقط یک بار کار می‌کند.',
    en: 'If you lose your authenticator app, enter one of these instead of its code, to sign in or in Settings → Security. Each works once.',
  },
  'security.recovery.once': {
    fa: 'این کدها را دیگر نشان نمی‌دهیم. همین حالا جای امنی نگهشان دارید. کدهای قبلی هم دیگر کار نمی‌کنند.',
    en: 'We won’t show these again, so keep them somewhere safe now. Any earlier codes no longer work.',
  },
  'security.recovery.copy': { fa: 'کپی کدها', en: 'Copy the codes' },
  'security.recovery.saved': { fa: 'جای امنی نگهشان داشتم', en: 'I’ve kept them safe' },

  'security.devices': { fa: 'دستگاه‌ها', en: 'Devices' },
  'security.devices.current': { fa: 'همین دستگاه', en: 'This device' },
  'security.devices.revoke': { fa: 'خارج کردن', en: 'Sign out' },
  'security.devices.all': { fa: 'خروج از همهٔ دستگاه‌ها', en: 'Sign out of all devices' },
  'security.devices.hint': {
    fa: 'با این دکمه از همین دستگاه هم خارج می‌شوید. اگر فکر می‌کنید کس دیگری وارد حسابتان شده، ببینید رمز یا ایمیلی به آن اضافه نشده باشد که مال شما نیست، و به پشتیبانی خبر بدهید.',
    en: 'Signing out of all devices signs you out here too. If you think someone else got in, check for a password or email that isn’t yours, and tell support.',
  },
  'security.devices.empty': { fa: 'دستگاهی برای نمایش نیست', en: 'No devices to show' },
} satisfies Words<'security'>
