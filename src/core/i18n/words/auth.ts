/*
 * Holds the texts for getting into an account: as a guest, with an emailed code or link, with a
 * password and a second step, or as a user whom the phone remembers. It also covers invite codes,
 * the legal note and the errors of each way. `translate` reads these pairs by key, and it treats
 * some of the keys here specially. The start bundle's areas don't include this one, so the sign-in
 * screens must import it themselves, which a test checks by this file's name.
 */
import { BACK, CLOSE, CONTINUE, SENDING } from '../phrases'
import type { Words } from '../words'

/**
 * The keys 'auth.error.offline' and 'auth.password.offline' match a pattern in `translate`, which
 * shows 'auth.error.date' instead when the phone's date is wrong; a renamed key would lose that.
 * The 'auth.legal' pieces form one sentence in the order pre, terms, and, privacy, post. The
 * Persian verb is in the last piece and the English one in the first, so edit them together. In
 * Persian, only a value called `name` gets direction marks, which keep the dot of 'Sara R.' in
 * place. The 7 days and fifteen minutes are fixed wording, not placeholders.
 */
export const auth = {
  'auth.title': { fa: 'ورود به کیورا', en: 'Sign in to Kivora' },
  'auth.guest.cta': { fa: 'ورود سریع به‌عنوان مهمان', en: 'Quick start as a guest' },
  'auth.guest.keep': { fa: 'حسابتان را نگه دارید', en: 'Keep your account' },
  'auth.guest.keep.sub': {
    fa: 'با ایمیل که وارد شوید، از هر گوشی به حسابتان می‌رسید.',
    en: 'Sign in with email, and you can reach it from any phone.',
  },
  'auth.guest.owner': { fa: 'ایمیل تازه به حساب {name} اضافه می‌شود.', en: 'A new email will be added to {name}’s account.' },
  'auth.guest.notme': { fa: 'من {name} نیستم', en: 'I’m not {name}' },
  'auth.guest.stays': {
    fa: 'حساب {name} روی همین گوشی می‌ماند. برای باز کردن دوباره‌اش، از حساب خودتان خارج شوید و «{way}» را بزنید.',
    en: '{name}’s account stays on this phone. To open it again, sign out of yours and tap “{way}”.',
  },
  'auth.guest.limit': {
    fa: 'با این گوشی نمی‌شود حساب مهمان دیگری ساخت. با ایمیل وارد شوید.',
    en: 'You can’t make another guest account on this phone. Sign in with email.',
  },
  'auth.guest.exists': {
    fa: 'روی این گوشی از قبل یک حساب مهمان هست. اگر مال شما نیست، با ایمیل وارد شوید.',
    en: 'This phone already has a guest account. If it isn’t yours, sign in with email.',
  },
  'auth.guest.elsewhere': {
    fa: 'حساب مهمانتان روی این گوشی باز نمی‌شود. اگر روی گوشی دیگری باز است، آنجا یک ایمیل اضافه کنید و اینجا با همان وارد شوید.',
    en: 'Your guest account doesn’t open on this phone. If it’s still open on another one, add an email there and sign in here with it.',
  },
  'auth.or': { fa: 'یا', en: 'or' },

  'auth.launch.head': { fa: 'آدم‌های تازه، همین نزدیکی', en: 'New people, right nearby' },
  'auth.launch.sub': { fa: 'وارد شوید و با آدم‌های دوروبرتان آشنا شوید', en: 'Sign in to see and meet the people around you' },
  'auth.launch2.head': { fa: 'با هم بازی کنید', en: 'Play together' },
  'auth.launch2.sub': { fa: 'با آشناهای تازه بازی کنید و جایزه ببرید', en: 'Play with people you just met, and win prizes' },
  'auth.launch3.head': { fa: 'پست بگذارید', en: 'Post your moments' },
  'auth.launch3.sub': { fa: 'عکس یا ویدیو منتشر کنید تا دیگران پیدایتان کنند', en: 'Share a photo or video and let others find you' },
  'auth.map.label': { fa: 'نقشهٔ کیورا', en: 'Kivora’s map' },

  'auth.email.label': { fa: 'ایمیل', en: 'Email' },
  'auth.email.placeholder': { fa: 'sara@example.com', en: 'sara@example.com' },
  'auth.email.invalid': {
    fa: 'نشانی ایمیل را با حروف انگلیسی بنویسید، مثل sara@example.com',
    en: 'Check this email address. It should look like sara@example.com',
  },
  'auth.email.undeliverable': {
    fa: 'این نشانی ایمیل نمی‌گیرد. املایش را بررسی کنید.',
    en: 'This address can’t receive email. Check the spelling.',
  },
  'auth.email.didYouMean': { fa: 'منظورتان {x} بود؟', en: 'Did you mean {x}?' },

  'auth.cta.continue': CONTINUE,
  'auth.cta.sending': SENDING,
  'auth.error.send': { fa: 'نشد. دوباره امتحان کنید.', en: 'That didn’t work. Try again.' },
  'auth.error.wait': {
    fa: 'الان نمی‌توانیم کد دیگری بفرستیم. چند دقیقهٔ دیگر امتحان کنید.',
    en: 'We can’t send another code right now. Try again in a few minutes.',
  },
  'auth.error.offline': {
    fa: 'به کیورا وصل نشدیم. اگر وی‌پی‌ان روشن است، کیورا را به برنامه‌های آن اضافه کنید یا خاموشش کنید.',
    en: 'Couldn’t reach Kivora. If a VPN is on, add Kivora to its apps or turn it off.',
  },
  'auth.error.date': {
    fa: 'تاریخ گوشی‌تان درست نیست. آن را روی خودکار بگذارید.',
    en: 'Your phone’s date is wrong. Set it to automatic.',
  },

  'auth.banned': { fa: 'این حساب بسته شده است و نمی‌شود واردش شد.', en: 'This account is closed, so you can’t sign in to it.' },

  'auth.code.label': { fa: 'کد تأیید', en: 'Verification code' },
  'auth.code.sent': { fa: 'کد تأیید را فرستادیم', en: 'We sent you a verification code' },
  'auth.code.sentAgain': {
    fa: 'کد دیگری فرستادیم. فقط تازه‌ترین کد کار می‌کند.',
    en: 'We sent another code. Only the newest one works.',
  },
  'auth.code.wrong': { fa: 'کد درست نیست', en: 'Wrong code' },
  'auth.code.expired': { fa: 'این کد منقضی شده است. کد تازه بگیرید.', en: 'This code has expired. Ask for a new one.' },
  'auth.code.attempts': { fa: 'چند بار اشتباه شد. کد تازه بگیرید.', en: 'Too many tries. Ask for a new code.' },
  'auth.code.new': { fa: 'ارسال کد تازه', en: 'Send a new code' },
  'auth.code.checking': { fa: 'در حال بررسی…', en: 'Checking…' },
  'auth.code.welcome': { fa: 'خوش آمدید', en: 'Welcome' },
  'auth.code.resend': { fa: 'کد نرسید؟ ارسال دوباره', en: 'Didn’t get the code? Send it again' },
  'auth.code.resendIn': { fa: 'ارسال دوباره تا {n} ثانیهٔ دیگر', en: 'Send again in {n} s' },
  'auth.code.change': { fa: 'تغییر شماره', en: 'Change number' },
  'auth.code.changeEmail': { fa: 'تغییر ایمیل', en: 'Change email' },
  'auth.spam.title': { fa: 'ایمیل را پیدا نمی‌کنید؟', en: 'Can’t find the email?' },
  'auth.spam.body': {
    fa: 'ایمیل ما گاهی به پوشهٔ هرزنامه می‌رود. آنجا را هم ببینید.',
    en: 'Ours sometimes lands in the spam folder. Have a look there too.',
  },

  'auth.help': {
    fa: 'نمی‌توانید وارد شوید؟ به‌عنوان مهمان از پشتیبانی بپرسید، یا به {mail} بنویسید.',
    en: 'Can’t get in? Ask Support as a guest, or {mail}.',
  },

  'auth.link.title': { fa: 'ورود از ایمیل', en: 'Sign in from email' },
  'auth.link.busy': { fa: 'در حال ورود…', en: 'Signing you in…' },
  'auth.link.failed': {
    fa: 'این لینک کار نمی‌کند. شاید یک بار از آن استفاده شده یا مهلتش تمام شده است.',
    en: 'This link doesn’t work. It may have been used before, or it has expired.',
  },
  'auth.link.ask': { fa: 'با این لینک وارد می‌شوید؟', en: 'Sign in with this link?' },
  'auth.link.ask.sub': {
    fa: 'اگر خودتان این لینک را نخواسته‌اید، بازش نکنید: هر چه بعد از آن بنویسید، به حساب فرستنده‌اش می‌رود.',
    en: 'If you didn’t ask for it, don’t use it: whatever you write after that goes to the sender’s account.',
  },
  'auth.link.now': { fa: 'الان در این حسابید', en: 'You’re in now as' },
  'auth.link.last': { fa: 'آخرین بار با این حساب بودید', en: 'You were last in as' },
  'auth.link.guest': { fa: 'حساب مهمان', en: 'A guest account' },
  'auth.link.then': { fa: 'لینک شما را می‌برد به', en: 'The link takes you to' },
  'auth.link.unknown': { fa: 'حساب کسی که آن را خواسته', en: 'Whoever asked for it' },
  'auth.link.unknown.sub': { fa: 'نام حساب بعد از ورود پیدا می‌شود', en: 'The account’s name shows once you’re in' },
  'auth.link.stay': { fa: 'در حساب خودم می‌مانم', en: 'Stay in my account' },
  'auth.link.go': { fa: 'خودم خواسته‌ام؛ ورود', en: 'I asked for it, sign me in' },
  'auth.link.mine': { fa: 'برگشت به حسابم', en: 'Back to my account' },
  'auth.link.back': { fa: 'ورود با کد', en: 'Sign in with a code' },

  'auth.password.link': { fa: 'ورود با رمز', en: 'Use a password' },
  'auth.password.title': { fa: 'ورود با رمز', en: 'Sign in with a password' },
  'auth.password.sub': {
    fa: 'برای حساب‌های نسخهٔ قبلی، یا حسابی که برایش رمز گذاشته‌اید',
    en: 'For accounts of the previous version, or one you set a password for',
  },
  'auth.password.identity': { fa: 'نام کاربری، شماره یا ایمیل', en: 'Username, number or email' },
  'auth.password.identity.ph': { fa: 'sara_r', en: 'sara_r' },
  'auth.password.label': { fa: 'رمز', en: 'Password' },
  'auth.password.cta': { fa: 'ورود', en: 'Sign in' },
  'auth.password.invalid': { fa: 'نام کاربری یا رمز درست نیست', en: 'Wrong username or password' },
  'auth.password.locked': {
    fa: 'چند بار پشت سر هم اشتباه شد. حداکثر پانزده دقیقه صبر کنید یا با کد وارد شوید.',
    en: 'Several wrong tries. Wait up to fifteen minutes, or sign in with a code.',
  },
  'auth.password.offline': { fa: 'به کیورا وصل نشدیم', en: 'Couldn’t reach Kivora' },
  'auth.password.back': { fa: 'ورود با کد', en: 'Sign in with a code' },
  'auth.password.again': BACK,
  'auth.second.sent': {
    fa: 'برای اطمینان از اینکه خودتان هستید، کدی را که فرستادیم وارد کنید.',
    en: 'To make sure it’s you, enter the code we sent.',
  },
  'auth.second.totp': {
    fa: 'برای اطمینان از اینکه خودتان هستید، کد برنامهٔ رمزساز را وارد کنید.',
    en: 'To make sure it’s you, enter the code from your authenticator app.',
  },
  'auth.second.expired': { fa: 'مهلت این کد تمام شده. دوباره وارد شوید.', en: 'That code has expired. Sign in again.' },

  'auth.known.hi': { fa: 'خوش آمدید، {name}', en: 'Welcome back, {name}' },
  'auth.known.cta': { fa: 'ارسال کد', en: 'Send the code' },
  'auth.known.guest.note': { fa: 'حسابی که روی همین گوشی ساختید', en: 'The account you made on this phone' },
  'auth.known.guest.cta': { fa: 'ورود به حساب', en: 'Sign in to my account' },
  'auth.known.notme': { fa: 'حساب دیگری دارم', en: 'I have another account' },
  'auth.known.moved': {
    fa: 'با این نشانی دیگر حسابی نیست. اگر حسابتان نشانی دیگری دارد، آن را بنویسید. برای ساختن حساب تازه، همین را دوباره وارد کنید.',
    en: 'This address no longer has an account. If yours uses another one, enter that. To start a new account, enter this one again.',
  },
  'auth.ended': {
    fa: 'از حسابتان در این گوشی خارج شده‌اید. برای ادامه دوباره وارد شوید.',
    en: 'You’ve been signed out on this phone. Sign in again to go on.',
  },
  'auth.ended.deleted': {
    fa: 'اگر حسابتان را در ۷ روز گذشته حذف کرده‌اید، با ورود برمی‌گردد.',
    en: 'If you deleted your account in the last 7 days, signing in restores it.',
  },

  'auth.invite.head': { fa: 'ورود با کد دعوت', en: 'Sign in with an invite code' },
  'auth.invite.sub': {
    fa: 'عضوهای تازه می‌توانند با آن الماس بگیرند. صاحب کد نامتان را می‌بیند.',
    en: 'New members can get gems with it. Its owner will see your name.',
  },
  'auth.invite.have': { fa: 'کد دعوت دارید؟', en: 'Have an invite code?' },
  'auth.invite.label': { fa: 'کد دعوت', en: 'Invite code' },
  'auth.invite.placeholder': { fa: 'SARA', en: 'SARA' },
  'auth.invite.hint': {
    fa: 'عضوهای تازه می‌توانند با کد دعوت الماس بگیرند',
    en: 'New members can get gems with an invite code',
  },
  'auth.invite.bad': { fa: 'این کد درست نیست', en: 'Wrong code' },
  'auth.invite.hide': CLOSE,
  'auth.invite.change': { fa: 'تغییر کد دعوت', en: 'Change the invite code' },
  'auth.invite.paste': { fa: 'چسباندن', en: 'Paste' },
  'auth.invite.save': { fa: 'ثبت', en: 'Save' },

  'auth.legal.pre': { fa: 'با ادامه،', en: 'By continuing, you accept the' },
  'auth.legal.terms': { fa: 'شرایط استفاده', en: 'terms of use' },
  'auth.legal.and': { fa: 'و', en: 'and the' },
  'auth.legal.privacy': { fa: 'حریم خصوصی', en: 'privacy policy' },
  'auth.legal.post': { fa: 'را می‌پذیرید.', en: 'of Kivora.' },
} satisfies Words<'auth'>
