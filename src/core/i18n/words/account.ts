/*
 * Supplies the texts for managing an account: restrictions and appeals, the phone number and
 * email, recovery, photo verification, leaving, and guest accounts. Each key holds a Persian and
 * an English version, from which `translate` picks by locale before it fills the placeholders.
 * Many keys come in families, where a longer key refines a shorter one: `.sub` adds a second line,
 * and `.warn` says what an action will cost. Which member of a family fits depends on the state of
 * the account, so the texts of one family must stay consistent with each other.
 */
import { PHOTO_VERIFICATION } from '../phrases'
import type { Words } from '../words'

/**
 * A placeholder must have the same name in both languages and at the caller: with `d` set to '3
 * May', 'account.recovery.at' becomes 'Added on 3 May', while a name that isn't passed stays
 * visible in its braces. Several texts state facts that no placeholder fills, such as the three
 * selfies or the way to Settings → Privacy, so they must be edited when those change. The warnings
 * about merging, forgetting and leaving describe losses that users can't easily undo. Keep their
 * conditions in both languages, above all the difference between coming back with a code and only
 * with a password.
 */
export const account = {
  'account.status': { fa: 'وضعیت حساب', en: 'Account status' },
  'account.status.hint': { fa: 'محدودیت‌ها، اخطارها و اعتراض‌ها', en: 'Restrictions, warnings and appeals' },
  'account.status.clean': {
    fa: 'همه‌چیز روبه‌راه است: نه محدودیتی دارید، نه اخطاری.',
    en: 'All is well: no restrictions and no warnings.',
  },
  'account.status.active': { fa: 'محدودیت‌های فعلی', en: 'Current restrictions' },
  'account.status.notices': { fa: 'پیام‌های تیم کیورا', en: 'From the Kivora team' },
  'account.status.past': { fa: 'گذشته', en: 'Past' },
  // The duration of a restriction, shown after its reason and a dot.
  'account.status.until': { fa: 'تا {until}', en: 'until {until}' },
  'account.status.forever': { fa: 'برای همیشه', en: 'for good' },
  'account.status.ended': { fa: 'تمام‌شده', en: 'ended' },
  'account.status.lifted': { fa: 'برداشته‌شده', en: 'lifted' },

  'account.appeal.title': { fa: 'اعتراض شما', en: 'Your appeal' },
  'account.appeal.ph': {
    fa: 'در یکی دو جمله بنویسید چرا این تصمیم درست نیست…',
    en: 'Tell us in a sentence or two why this decision is wrong…',
  },
  // Also the label of the button that sets a password.
  'account.appeal.send': { fa: 'ثبت', en: 'Submit' },
  'account.reply.title': { fa: 'پاسخ شما', en: 'Your reply' },
  'account.reply.ph': {
    fa: 'در یکی دو جمله بنویسید چه شد…',
    en: 'Tell us in a sentence or two what happened…',
  },

  'account.title': { fa: 'حساب', en: 'Account' },
  'account.group.identity': { fa: 'ورود به حساب', en: 'Signing in' },
  'account.phone': { fa: 'شمارهٔ موبایل', en: 'Phone number' },
  'account.email': { fa: 'ایمیل', en: 'Email' },
  'account.username.none': { fa: 'هنوز ندارید', en: 'None yet' },
  'account.email.none': {
    fa: 'بدون ایمیل، فقط با نام کاربری و رمز به حسابتان برمی‌گردید.',
    en: 'Without an email, only your username and password bring you back.',
  },
  // Also shown to users who sign in with a phone number.
  'account.email.change': { fa: 'ایمیل تازه برای ورود', en: 'New email for signing in' },
  'account.email.change.body': {
    fa: 'ایمیل تازه را بنویسید تا یک کد به آن بفرستیم. از آن پس با همین ایمیل وارد می‌شوید.',
    en: 'Enter the new address and we’ll send it a code. From then on, you sign in with it.',
  },
  'account.merge.note': {
    fa: 'فقط ایمیلی را بنویسید که جز خودتان کسی آن را نمی‌خواند؛ با آن می‌شود حسابتان را باز کرد.',
    en: 'Use only an address whose mail nobody else reads: it opens your account.',
  },
  'account.merge.ask': { fa: 'این ایمیل اضافه شود؟', en: 'Add this email?' },
  'account.merge.ask.sub': {
    fa: 'اگر از قبل در کیورا حساب دارد، حساب شما برای همیشه با آن یکی می‌شود و از آن پس در همان حساب هستید. فقط اگر ایمیل خودتان است ادامه دهید.',
    en: 'If it already has a Kivora account, yours becomes part of that one for good, and you’ll use it from then on. Continue only if the address is yours.',
  },
  'account.channel.back': { fa: 'تغییر ایمیل', en: 'Change email' },
  'account.channel.closed': {
    fa: 'با این ایمیل نمی‌شود ادامه داد. ایمیل دیگری بنویسید.',
    en: 'This email can’t be used here. Try another one.',
  },

  'account.group.recovery': { fa: 'بازیابی حساب', en: 'Account recovery' },
  'account.recovery.set': { fa: 'ایمیل بازیابی', en: 'Recovery email' },
  'account.recovery.why': { fa: 'راه برگشت شما، اگر شماره‌تان را از دست بدهید', en: 'Your way back if you lose your number' },
  'account.recovery.at': { fa: 'ثبت‌شده در {d}', en: 'Added on {d}' },
  'account.recovery.cta': { fa: 'افزودن', en: 'Add' },
  'account.recovery.first': { fa: 'افزودن ایمیل بازیابی', en: 'Add a recovery email' },
  'account.recovery.add': { fa: 'ایمیل بازیابی', en: 'Recovery email' },
  'account.recovery.body': {
    fa: 'اگر روزی شماره‌تان در دسترس نبود، با این ایمیل به حسابتان برمی‌گردید. آن را بنویسید تا یک کد برایش بفرستیم.',
    en: 'If you ever lose your number, this address gets you back in. Enter it and we’ll send it a code.',
  },
  'account.recovery.label': { fa: 'نشانی ایمیل', en: 'Email address' },

  'account.group.verify': PHOTO_VERIFICATION,
  'account.verify.none': { fa: 'هنوز تأیید نشده', en: 'Not verified yet' },
  'account.verify.none.sub': { fa: 'سه سلفی، یک تیک قرمز', en: 'Three selfies, one red tick' },
  'account.verify.pending': { fa: 'سلفی‌هایتان در حال بررسی است', en: 'We’re looking at your selfies' },
  'account.verify.pending.sub': { fa: 'نتیجه را به شما خبر می‌دهیم', en: 'We’ll let you know the result' },
  'account.verify.verified': { fa: 'عکستان تأیید شده است', en: 'Your photo is verified' },
  'account.verify.verified.sub': { fa: 'تیک قرمز کنار نامتان دیده می‌شود', en: 'The red tick shows next to your name' },
  'account.verify.retry': { fa: 'سلفی‌ها واضح نبودند', en: 'The selfies weren’t clear' },
  'account.verify.retry.sub': {
    fa: 'در نور بیشتر و با چهرهٔ کامل دوباره بگیرید',
    en: 'Take them again in better light, with your whole face showing',
  },
  'account.verify.rejected': { fa: 'سلفی‌ها با عکس پروفایلتان نمی‌خواند', en: 'The selfies didn’t match your profile photo' },
  'account.verify.rejected.sub': { fa: 'می‌توانید سلفی‌های تازه‌ای بفرستید', en: 'You can send new ones' },

  'account.group.leave': { fa: 'خروج', en: 'Leaving' },
  'account.signOut': { fa: 'خروج از حساب', en: 'Sign out' },
  'account.signOut.sub': { fa: 'این گوشی شما را به یاد می‌سپارد', en: 'This phone will remember you' },
  'account.signOut.sub.password': { fa: 'برگشت فقط با نام کاربری و رمز', en: 'Only your username and password bring you back' },
  'account.signOut.warn.password': {
    fa: 'از حساب خارج می‌شوید. فقط با نام کاربری و رمز برمی‌گردید؛ اگر رمز ندارید یا ممکن است یادتان برود، اول یک ایمیل اضافه کنید.',
    en: 'You’ll be signed out. Only your username and password bring you back. If you have no password or might forget it, add an email first.',
  },
  'account.signOut.warn': {
    fa: 'از حساب خارج می‌شوید. هر وقت خواستید، با یک کد برمی‌گردید.',
    en: 'You’ll be signed out. A code brings you back whenever you like.',
  },
  'account.signOut.confirm': { fa: 'خروج', en: 'Sign out' },
  'account.forget': { fa: 'برداشتن حساب از این گوشی', en: 'Remove account from this phone' },
  'account.forget.sub': { fa: 'خود حساب می‌ماند؛ فقط این گوشی فراموشش می‌کند', en: 'Your account stays; only this phone forgets it' },
  'account.forget.warn': {
    fa: 'از حساب خارج می‌شوید و نام و عکستان از این گوشی پاک می‌شود. برای برگشت باید راه ورودتان را به یاد داشته باشید.',
    en: 'You’ll be signed out, and your name and photo leave this phone. To come back, you’ll need to remember how you sign in.',
  },
  'account.forget.recovery': {
    fa: 'اگر این گوشی شماره‌تان را فراموش کند، دیگر نمی‌توانید با آن کد بگیرید. اول یک ایمیل بازیابی اضافه کنید تا راه برگشت داشته باشید.',
    en: 'Once this phone forgets your number, you can’t get a code with it. Add a recovery email first, so you can come back.',
  },
  'account.forget.confirm': { fa: 'برداشتن', en: 'Remove' },

  'account.guest.title': { fa: 'مهمان کیورا هستید', en: 'You’re a guest here' },
  'account.guest.body': {
    fa: 'حساب مهمان فقط روی همین گوشی باز می‌شود. با ایمیل که وارد شوید، از هر گوشی به حسابتان می‌رسید.',
    en: 'A guest account opens only on this phone. Sign in with email, and you can reach your account from any phone.',
  },
  'account.guest.cta': { fa: 'ورود به حساب', en: 'Sign in' },
  'account.guest.signOut': { fa: 'خروج از حساب مهمان', en: 'Leave the guest account' },
  'account.guest.signOut.warn': {
    fa: 'هر کس این گوشی را داشته باشد می‌تواند این حساب را دوباره باز کند و چت‌هایتان را ببیند. اگر این را نمی‌خواهید، اول یک ایمیل اضافه کنید یا حساب را از «تنظیمات ← حریم خصوصی» حذف کنید.',
    en: 'Anyone with this phone can open this account again and see your chats. If you don’t want that, first add an email, or delete the account in Settings → Privacy.',
  },
  'account.guest.email': { fa: 'افزودن ایمیل', en: 'Add an email' },
  // For guests whose phone hasn't reached the server yet.
  'account.guest.signOut.warn.lost': {
    fa: 'حسابتان هنوز ساخته نشده و همه‌چیز فقط روی همین گوشی است. با خروج، سکه‌ها، الماس‌ها و پیشرفتتان در بازی‌ها پاک می‌شود.',
    en: 'Your account hasn’t been created yet, so everything is only on this phone. Leaving deletes your coins, gems and progress in games.',
  },
} satisfies Words<'account'>
