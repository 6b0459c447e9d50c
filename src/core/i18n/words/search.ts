import type { Words } from '../words'

/** Search keywords for the settings, separated by spaces. */
export const search = {
  'search.h.account': {
    fa: 'حساب اکانت شماره موبایل ایمیل جیمیل یوزرنیم نام کاربری آیدی خروج لاگ‌اوت خارج شدن بازیابی ورود تلفن',
    en: 'account profile number phone email e-mail username handle login log out logout sign out recovery',
  },
  'search.h.profile': {
    fa: 'پروفایل عکس پروفایل بیو معرفی علاقه‌ها علایق نام اسم سلفی احراز هویت',
    en: 'profile photo picture bio intro interests name selfie verify',
  },
  'search.h.privacy': {
    fa: 'حریم خصوصی پرایوسی مخفی پنهان دیده شدن کی ببینه',
    en: 'privacy private hide hidden visible who sees me tracking',
  },
  'search.h.showAge': { fa: 'سن سنم چند سالمه تولد مخفی کردن سن', en: 'age how old hide my age birthday years' },
  'search.h.showBirthday': { fa: 'تولد تولدم تبریک جشن روز تولد دوستان', en: 'birthday wishes congratulate friends party born' },
  'search.h.showCity': { fa: 'شهر شهرم محل زندگی کجا هستم موقعیت لوکیشن نقشه', en: 'city town hide my city where I live location map' },
  'search.h.showDistance': { fa: 'فاصله مسافت کیلومتر چقدر دورم نزدیک', en: 'distance km miles how far away near' },
  'search.h.showOnline': {
    fa: 'آنلاین آخرین بازدید لست سین چراغ سبز آفلاین کی آنلاین بودم',
    en: 'online last seen status green dot offline active now',
  },
  'search.h.messageFrom': {
    fa: 'پیام مسیج دایرکت مزاحم غریبه ناشناس کی پیام بده پی‌وی',
    en: 'messages dm direct strangers who can write text me inbox',
  },
  'search.h.paused': {
    fa: 'مخفی پنهان غیرفعال موقت دی‌اکتیو استراحت مرخصی نشون نده توقف',
    en: 'hide pause break deactivate disable temporarily invisible card take a rest',
  },
  'search.h.invisible': {
    fa: 'ناشناس مخفی نامرئی بازدید پروفایل یواشکی ردپا روح',
    en: 'incognito anonymous ghost secretly visit viewers stealth',
  },
  'search.h.web': { fa: 'گوگل وب سایت اینترنت لینک صفحه عمومی مرورگر', en: 'google web internet public page link browser search engine' },
  'search.h.blocked': {
    fa: 'بلاک مسدود بلاکی آنبلاک رفع مسدودی لیست سیاه میوت پنهان',
    en: 'block blocked unblock blacklist banned people mute muted hide hidden',
  },
  'search.h.accountStatus': {
    fa: 'محدود بن مسدود اخطار جریمه اعتراض ریپورت گزارش تخلف محدودیت',
    en: 'ban banned restricted limited warning strike appeal reported',
  },
  'search.h.delete': {
    fa: 'حذف پاک کردن دیلیت اکانت حساب برای همیشه بستن',
    en: 'delete remove close account erase forever deactivate leave',
  },
  'search.h.security': { fa: 'امنیت هک محافظت امن', en: 'security safe hacked protect secure' },
  'search.h.password': { fa: 'رمز پسورد گذرواژه پسوورد کلمه عبور رمز عبور', en: 'password passcode pass change forgot' },
  'search.h.totp': {
    fa: 'ورود دو مرحله‌ای دومرحله‌ای تأیید رمزساز کد بازیابی',
    en: 'two step factor 2fa authenticator recovery codes verification',
  },
  'search.h.devices': { fa: 'دستگاه دستگاه‌ها گوشی نشست‌ها خروج از همه', en: 'devices phones sessions sign out everywhere' },
  'search.h.gold': { fa: 'طلایی گلد ویژه وی‌آی‌پی اشتراک پرمیوم تاج تبلیغات', en: 'gold premium vip subscription membership crown plus ads' },
  'search.h.activity': {
    fa: 'فعالیت لایک‌ها تاریخچه کامنت‌ها فالو دنبال رد کرده‌ها سابقه ردشده‌ها',
    en: 'activity history likes comments follows liked passed log',
  },
  'search.h.wallet': {
    fa: 'کیف پول سکه الماس موجودی خرید شارژ پول ژم کوپن کد تخفیف',
    en: 'wallet coins gems diamonds balance money buy top up coupon discount code',
  },
  'search.h.swap': { fa: 'تبدیل الماس سکه عوض کردن اکسچنج معاوضه', en: 'swap exchange convert change gems diamonds coins' },
  'search.h.log': { fa: 'تراکنش خرید رسید تاریخچه گردش پرداخت خرج خریدها', en: 'transactions history purchases receipt payments spent' },
  'search.h.sponsor': { fa: 'حمایت اسپانسر دونیت کمک مالی تبلیغ چای', en: 'sponsor donate tip support us advertise tea' },
  'search.h.notif': {
    fa: 'اعلان نوتیف نوتیفیکیشن هشدار خبر ساعت سکوت مزاحم نشو',
    en: 'notifications alerts push quiet hours do not disturb mute reminders',
  },
  'search.h.chat': {
    fa: 'چت گفتگو پیام تیک آبی سین خوندن ویس پس‌زمینه رنگ چت والپیپر',
    en: 'chat messages read receipts seen voice notes wallpaper theme bubbles',
  },
  'search.h.feed': {
    fa: 'اکسپلور کاوش فید پست‌ها فیلتر سن جنسیت شهر موضوع',
    en: 'explore feed posts filter gender age city topics recommendations',
  },
  'search.h.perms': {
    fa: 'دسترسی اجازه مجوز پرمیشن دوربین میکروفون گالری عکس',
    en: 'permissions access allow camera microphone mic gallery photos',
  },
  'search.h.look': { fa: 'ظاهر قیافه رنگ شکل تم زبان', en: 'appearance display look colours colors style design' },
  'search.h.theme': {
    fa: 'تم تاریک روشن شب روز دارک مود مشکی سفید حالت شب',
    en: 'theme dark light night mode black white appearance',
  },
  'search.h.lang': { fa: 'زبان فارسی انگلیسی لنگویج English', en: 'language persian farsi english translate فارسی' },
  'search.h.sound': { fa: 'صدا بی‌صدا قطع بلندی ولوم سایلنت کم زیاد', en: 'sound volume mute silent loud quiet audio noise' },
  'search.h.soundUi': { fa: 'صدا کلیک دکمه تق لمس', en: 'sound click tap button interface' },
  'search.h.soundSocial': { fa: 'صدا پیام لایک دینگ چت', en: 'sound message like ding chat' },
  'search.h.soundGame': { fa: 'صدا بازی تاس مهره موسیقی آهنگ', en: 'sound games dice pieces music' },
  'search.h.haptics': { fa: 'لرزش ویبره ویبراسیون لرزیدن', en: 'vibration vibrate haptic buzz shake' },
  'search.h.motion': {
    fa: 'انیمیشن حرکت کند هنگ لگ باتری سرعت سبک گوشی ضعیف',
    en: 'animation motion slow lag battery speed smooth old phone lite',
  },
  'search.h.storage': { fa: 'حافظه فضا حجم پر شده اینترنت دیتا بسته مصرف', en: 'storage space memory full data usage internet' },
  'search.h.clearCache': { fa: 'کش پاک کردن حافظه خالی کردن جا باز کردن', en: 'cache clear free up space clean empty' },
  'search.h.autoplay': { fa: 'پخش خودکار ویدیو فیلم کلیپ اتوپلی حجم اینترنت', en: 'autoplay video play automatically clips data' },
  'search.h.support': { fa: 'پشتیبانی کمک راهنما مشکل تماس ارتباط با ما', en: 'help support contact problem issue write to us' },
  'search.h.ticket': {
    fa: 'تیکت درخواست شکایت باگ خرابی گزارش مشکل پیشنهاد',
    en: 'ticket request complaint bug report broken idea feedback tickets',
  },
  'search.h.faq': { fa: 'سؤال سوال پرسش متداول چطور چگونه آموزش راهنما', en: 'questions faq how to guide help answers' },
  'search.h.legal': { fa: 'قوانین مقررات شرایط قانون سیاست', en: 'rules terms policy policies legal law conditions' },
  'search.h.about': {
    fa: 'درباره نسخه ورژن آپدیت به‌روزرسانی سایت مجوز بروزرسانی مجوزها',
    en: 'about version update build website licence license licences',
  },
} satisfies Words<'search'>
