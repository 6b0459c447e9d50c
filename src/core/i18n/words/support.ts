/*
 * Contains the Persian and English wording for the help pages: a question box, common questions,
 * the form for a new request, the user's own requests and other ways to make contact. Each common
 * question is a set of three entries with the same middle name: q is the question, a is the answer
 * and hits is a list of search words. The question box relies on such ready answers and falls back
 * to “Ask us” when none is found. Expected answer times come in a faster version, a standard one,
 * and one that tells others what Gold members get.
 */
import type { Words } from '../words'

/**
 * Answers state product rules as plain text, so nothing here follows a change in the code: 7 days
 * to undo a deletion, 30 days between username changes, up to 24 hours for selfies. They also
 * quote menu paths and button labels, which must match the real ones. Gold's benefits are repeated
 * in the cards, gold, city, messageLimit and viewers answers; a changed benefit touches them all.
 * The hits lists are words people type, not translations of each other, and keep colloquial forms
 * and variant spellings on purpose, such as both تأیید and تایید. Correcting them would lose
 * matches. An hour count of 1 takes “hour”, 12 takes “hours”.
 */
export const support = {
  'support.title': { fa: 'پشتیبانی', en: 'Support' },
  'support.ask.placeholder': { fa: 'سؤالتان را بنویسید', en: 'What’s your question?' },
  'support.ask.none': { fa: 'جواب آماده‌ای پیدا نشد', en: 'No ready answer found' },
  'support.ask.none.sub': { fa: 'از خودمان بپرسید.', en: 'Ask us.' },
  'support.faq': { fa: 'پرسش‌های پرتکرار', en: 'Common questions' },

  'support.ticket.new': { fa: 'درخواست تازه', en: 'New request' },
  'support.ticket.subject': { fa: 'موضوع، در چند کلمه', en: 'The subject, in a few words' },
  'support.ticket.body': {
    fa: 'بنویسید چه شده و انتظار چه چیزی داشتید…',
    en: 'Tell us what happened, and what you expected…',
  },
  'support.ticket.send': { fa: 'ارسال درخواست', en: 'Send request' },
  'support.ticket.filed': { fa: 'درخواست {id} ثبت شد', en: 'We have your request {id}' },
  'support.ticket.meta': { fa: '{cat} · {when}', en: '{cat} · {when}' },
  'support.eta.priority': {
    fa: 'در صف سریع هستید؛ معمولاً تا {h} ساعت دیگر جواب می‌دهیم',
    en: 'You’re in the fast lane: we usually answer within {h|hour|hours}',
  },
  'support.eta.standard': { fa: 'معمولاً تا {h} ساعت دیگر جواب می‌دهیم', en: 'We usually answer within {h|hour|hours}' },
  'support.eta.upsell': {
    fa: 'عضوهای طلایی معمولاً تا {h} ساعت جواب می‌گیرند',
    en: 'Gold members usually hear from us within {h|hour|hours}',
  },

  'support.mine': { fa: 'درخواست‌های شما', en: 'Your requests' },
  'support.openCount': { fa: '{n} درخواست باز', en: '{n|open request|open requests}' },
  'support.state.urgent': { fa: 'فوری', en: 'Urgent' },
  'support.state.closedToast': { fa: 'درخواست بسته شد', en: 'Request closed' },

  'support.bug': { fa: 'گزارش خرابی', en: 'Report a problem' },
  'support.bug.hint': { fa: 'چیزی که درست کار نمی‌کند', en: 'Something that doesn’t work' },
  'support.contact': { fa: 'راه‌های دیگر تماس', en: 'Other ways to reach us' },
  'support.contact.hint': { fa: 'صفحهٔ تماس در وب‌سایت کیورا', en: 'The contact page on our website' },

  // Questions, answers and search keywords.
  'support.faq.cards.q': { fa: 'چرا کارت‌ها تمام می‌شوند؟', en: 'Why do I run out of cards?' },
  'support.faq.cards.a': {
    fa: 'کارت‌های اطراف دسته‌دسته می‌آیند. دستهٔ بعدی بعد از زمانی که روی صفحه می‌بینید می‌رسد. اگر عجله دارید، شاید با تماشای ویدیو یا با الماس کارت بیشتری بگیرید. عضوهای طلایی کارت نامحدود دارند.',
    en: 'Cards in Around come in sets, and the screen counts down to the next one. If you can’t wait, a video or gems may bring more. Gold members have no limit.',
  },
  'support.faq.cards.hits': {
    fa: 'کارت کارتام تمام تموم شد اطراف محدودیت دسته ویدیو بیشتر نامحدود',
    en: 'cards out limit around swipe more set refill unlimited',
  },
  'support.faq.gold.q': { fa: 'طلایی چه دارد؟', en: 'What does Gold bring?' },
  'support.faq.gold.a': {
    fa: 'کارت و پیام نامحدود، انتخاب هر شهری، همهٔ فیلترها، دیدن کسانی که سراغ پروفایلتان آمده‌اند و پشتیبانی سریع‌تر. در «تنظیمات ← طلایی» می‌بینید که فعال است یا نه و تا کی می‌ماند.',
    en: 'Unlimited cards and messages, any city, every filter, the names of those who viewed your profile, and faster support. Settings → Gold tells you whether it’s on, and until when.',
  },
  'support.faq.gold.hits': {
    fa: 'طلایی گلد ویژه اشتراک عضویت پرمیوم وی‌آی‌پی',
    en: 'gold premium vip subscription membership perks',
  },
  'support.faq.payment.q': { fa: 'پول دادم، ولی خریدم نرسید', en: 'I paid, and nothing arrived' },
  'support.faq.payment.a': {
    fa: 'چند دقیقه صبر کنید و برنامه را یک بار ببندید و باز کنید. اگر باز هم نرسید، با زمان پرداخت، مبلغ و شمارهٔ پیگیری به ما بنویسید. پرداخت را که پیدا کنیم، یا خرید را می‌رسانیم یا پول را برمی‌گردانیم. رمز و شمارهٔ کارت را برای هیچ‌کس نفرستید.',
    en: 'Give it a few minutes, then close and reopen the app. If it still isn’t there, write to us with the time, the amount and the reference number. Once we’ve found the payment, we deliver your purchase or return the money. Never send anyone your card number or its PIN.',
  },
  'support.faq.payment.hits': {
    fa: 'پرداخت خرید پول کم شد واریز نشد نرسید بانک رسید تراکنش درگاه',
    en: 'payment paid purchase missing charged bank receipt money transaction',
  },
  'support.faq.gems.q': { fa: 'چطور الماس و سکه بگیرم؟', en: 'How do I get gems and coins?' },
  'support.faq.gems.a': {
    fa: 'سکه با بازی، مأموریت و گردونه به دست می‌آید. الماس از مأموریت‌ها، گردونه و دعوت دوستان می‌رسد و در «کیف پول» به سکه تبدیل می‌شود. سکه دوباره الماس نمی‌شود و هیچ‌کدام پول واقعی نیست.',
    en: 'Games, missions and the wheel bring coins. Gems come from missions, the wheel and friends you invite, and your wallet swaps them for coins. Coins don’t turn back into gems, and neither is real money.',
  },
  'support.faq.gems.hits': {
    fa: 'الماس سکه ژم موجودی کیف پول تبدیل رایگان مأموریت گردونه',
    en: 'gems coins diamonds balance wallet earn free swap wheel missions',
  },
  'support.faq.boost.q': { fa: '«ستاره شدن» چه می‌کند؟', en: 'What does being a star do?' },
  'support.faq.boost.a': {
    fa: 'تا وقتی ستاره هستید، کارتتان در «اطراف» زودتر دیده می‌شود. زمان باقی‌مانده و بازدیدهای تازه را همان‌جا می‌بینید. چند بازدید یا لایک می‌گیرید، به آدم‌های اطراف بستگی دارد.',
    en: 'While you’re a star, people see your card sooner in Around. The time left and new views show right there. How many views and likes it brings depends on who’s around.',
  },
  'support.faq.boost.hits': {
    fa: 'ستاره بوست دیده شدن بازدید بیشتر صدر جلو',
    en: 'boost star views seen first top more visibility',
  },
  'support.faq.refund.q': { fa: 'پولم را پس می‌دهید؟', en: 'Can I get my money back?' },
  'support.faq.refund.a': {
    fa: 'اگر چیزی که خریدید به حسابتان نرسید یا دو بار پرداخت شد، بله. به ما بنویسید و شمارهٔ پیگیری را هم بگذارید. سکه و الماسی که خرج شده برنمی‌گردد، مگر خطا از ما باشد.',
    en: 'If your purchase never arrived or was paid twice, yes: write to us with the reference number. Coins and gems that were spent don’t come back, unless the mistake is ours.',
  },
  'support.faq.refund.hits': {
    fa: 'بازگشت پول پس گرفتن لغو خرید ریفاند اشتباه دو بار',
    en: 'refund money back cancel purchase charged twice mistake return',
  },

  'support.faq.verify.q': { fa: 'چطور عکسم تأیید می‌شود؟', en: 'How do I verify my photo?' },
  'support.faq.verify.a': {
    fa: 'در زبانهٔ «من» روی «پروفایلتان را کامل کنید» بزنید و سه سلفی کوتاه بگیرید. یک نفر از تیم کیورا آن‌ها را با عکس پروفایلتان مقایسه می‌کند و نتیجه معمولاً تا ۲۴ ساعت دیگر می‌رسد. سلفی‌ها را هیچ کاربری نمی‌بیند. اگر پذیرفته نشد، در نور بیشتر و با چهرهٔ کامل دوباره بگیرید. اگر بعداً عکس پروفایل را عوض کنید، سلفی تازه لازم است.',
    en: 'Tap “Complete your profile” in the Me tab and take three quick selfies. Someone on our team compares them with your profile photo, and you usually hear from us within 24 hours. No user ever sees them. If they aren’t accepted, try again in better light, with your whole face showing. A new profile photo needs new selfies.',
  },
  'support.faq.verify.hits': {
    fa: 'تأیید تایید تیک قرمز سلفی احراز هویت وریفای عکس رد شد',
    en: 'verify verified tick badge selfie photo rejected identity',
  },
  'support.faq.number.q': { fa: 'شماره یا ایمیلم عوض شده', en: 'My number or email has changed' },
  'support.faq.number.a': {
    fa: 'تا وقتی وارد حساب هستید، از «تنظیمات ← حساب» راه ورود را عوض کنید. اگر دیگر نمی‌توانید وارد شوید و ایمیل بازیابی ثبت کرده‌اید، با همان وارد شوید. وگرنه به‌عنوان مهمان وارد شوید و از «تنظیمات ← پشتیبانی» برایمان بنویسید. شماره یا ایمیل قبلی و نام کاربری‌تان را هم بگویید.',
    en: 'While you’re signed in, change how you sign in under Settings → Account. If you can’t get in any more, sign in with your recovery email, if you added one. Otherwise, enter as a guest and write to us under Settings → Support. Tell us your old number or email, and your username.',
  },
  'support.faq.number.hits': {
    fa: 'شماره موبایل سیم‌کارت ایمیل گم کردم تغییر ورود وارد نمی‌شوم نمیتونم رمز کد نمی‌آید بازیابی',
    en: 'phone number sim email lost changed can’t sign in login log into my account not working forgot password code recovery locked out',
  },
  'support.faq.stolen.q': { fa: 'گوشی‌ام گم شده یا هک شده‌ام', en: 'What if my phone is stolen or I’m hacked?' },
  'support.faq.stolen.a': {
    fa: 'با گوشی دیگری وارد حسابتان شوید. اگر ایمیلتان روی گوشی گم‌شده هم باز است، اول رمز خود ایمیل را عوض کنید، چون کد ورود به آن می‌رسد. بعد در «تنظیمات ← امنیت» آن گوشی و هر دستگاه ناآشنای دیگری را از حساب خارج کنید. اگر آنجا رمزی هست که خودتان نگذاشته‌اید، به ما بنویسید. روی گوشی امانتی، آخر کار در «تنظیمات ← حساب» روی «برداشتن حساب از این گوشی» بزنید. اگر نمی‌توانید وارد شوید، به‌عنوان مهمان وارد شوید و از «تنظیمات ← پشتیبانی» برایمان بنویسید.',
    en: 'Sign in on another phone. If your email is also open on the lost one, first change that email’s password, because sign-in codes arrive there. Then, under Settings → Security, sign out the lost phone and any device you don’t know. If there’s a password that you didn’t set, write to us. On a borrowed phone, finish with “Remove account from this phone” under Settings → Account. If you can’t get in, enter as a guest and write to us under Settings → Support.',
  },
  'support.faq.stolen.hits': {
    fa: 'گوشیم گوشیمو دزدیده دزدیدن دزد سرقت هک شدم هکر رفته تو',
    en: 'theft thief lost hacker someone in account',
  },
  'support.faq.delete.q': { fa: 'چطور حسابم را حذف کنم؟', en: 'How do I delete my account?' },
  'support.faq.delete.a': {
    fa: 'به «تنظیمات ← حریم خصوصی ← حذف حساب» بروید. حساب همان لحظه پنهان می‌شود و تا ۷ روز فرصت برگشت دارید. بعد از آن حساب پاک می‌شود، سکه و الماس و طلایی هم همین‌طور. حساب مهمان برگشتی ندارد. اگر فقط استراحت می‌خواهید، همان‌جا کارتتان را پنهان کنید تا دیگر در «اطراف» نشانتان ندهیم.',
    en: 'Go to Settings → Privacy → Delete account. It’s hidden at once, and you have 7 days to come back. Then the account is erased, and with it your coins, gems and Gold. A guest account can’t be brought back. If you only need a break, you can hide your card on the same page, and we stop showing you in Around.',
  },
  'support.faq.delete.hits': {
    fa: 'حذف پاک شد کردن دیلیت اکانت حساب بستن برای همیشه استراحت',
    en: 'delete remove close account erase leave break deactivate',
  },
  'support.faq.username.q': { fa: 'چطور نام کاربری‌ام را عوض کنم؟', en: 'How do I change my username?' },
  'support.faq.username.a': {
    fa: 'بالای «تنظیمات» روی نام خودتان بزنید، بعد «نام کاربری». هر سی روز یک بار می‌شود عوضش کرد. اگر نامی گرفته شده باشد، آزاد کردنش دست ما نیست.',
    en: 'Tap your name at the top of Settings, then Username. You can change it once every thirty days. If someone has the name already, we can’t free it for you.',
  },
  'support.faq.username.hits': {
    fa: 'نام کاربری یوزرنیم آیدی تغییر اسم گرفته شده سی روز',
    en: 'username handle id change name taken thirty days',
  },
  'support.faq.guest.q': { fa: 'حساب مهمان یعنی چه؟', en: 'What’s a guest account?' },
  'support.faq.guest.a': {
    fa: 'مهمان بدون شماره و ایمیل وارد می‌شود و حسابش فقط روی همان گوشی باز می‌شود. برای اینکه از دست نرود، از «تنظیمات ← حساب» با ایمیلی وارد شوید که هنوز در کیورا حسابی ندارد. هرچه جمع کرده‌اید می‌ماند.',
    en: 'A guest enters without a number or an email address, and the account opens only on that phone. To keep it safe, sign in under Settings → Account with an email that has no Kivora account yet. What you’ve collected stays yours.',
  },
  'support.faq.guest.hits': {
    fa: 'مهمان بدون ثبت‌نام موقت گوشی تازه از دست رفتن',
    en: 'guest without registration temporary new phone lose account',
  },

  'support.faq.nobody.q': { fa: 'چرا کسی را پیدا نمی‌کنم؟', en: 'Why can’t I find anyone?' },
  'support.faq.nobody.a': {
    fa: 'اول فیلترهای «اطراف» را بازتر کنید: سن، علاقه‌ها و «فقط پروفایل‌های تأییدشده». بعد ببینید شهرتان در پروفایل درست است. با عکس واضح و چند خط معرفی، دیگران هم شما را زودتر پیدا می‌کنند.',
    en: 'Widen your filters in Around first: age, interests and “Verified profiles only”. Then check that your profile has the right city. A clear photo and a line or two about you help others to find you, too.',
  },
  'support.faq.nobody.hits': {
    fa: 'کسی نیست خالی پیدا نمی‌شود فیلتر آدم هیچ‌کس لایک نمی‌گیرم',
    en: 'nobody empty no one people filters no likes find matches',
  },
  'support.faq.distance.q': { fa: 'دیگران جای دقیقم را می‌بینند؟', en: 'Can others see where I am?' },
  'support.faq.distance.a': {
    fa: 'نه. کیورا موقعیت گوشی شما را نمی‌خواند. دیگران فقط شهرتان، محدوده‌ای تقریبی از آن روی نقشه و بازهٔ فاصله را می‌بینند. در «تنظیمات ← حریم خصوصی» می‌توانید این‌ها را از پروفایلتان بردارید.',
    en: 'No. Kivora doesn’t read where your phone is. Others see only your city, an approximate area of it on the map, and a rough distance. Settings → Privacy can take these off your profile.',
  },
  'support.faq.distance.hits': {
    fa: 'فاصله موقعیت مکان لوکیشن جی‌پی‌اس نقشه کجا هستم آدرس کیلومتر',
    en: 'distance location gps map where exact position address km',
  },
  'support.faq.city.q': { fa: 'شهرم را چطور عوض کنم؟', en: 'How do I change my city?' },
  'support.faq.city.a': {
    fa: 'پروفایلتان را ویرایش کنید و شهر دیگری انتخاب کنید. از آن پس آدم‌های همان شهر می‌توانند شما را پیدا کنند. برای گشتن فقط در یک شهر، بالای «اطراف» روی «کل ایران» بزنید؛ این یکی با طلایی است.',
    en: 'Edit your profile and choose another city: from then on, people there can find you. To look in one city only, tap “Across Iran” at the top of Around. That comes with Gold.',
  },
  'support.faq.city.hits': {
    fa: 'شهر اسباب‌کشی سفر تهران مشهد جای دیگر عوض کردن',
    en: 'city moved travel another town change place',
  },
  'support.faq.messageLimit.q': { fa: 'چرا دیگر نمی‌توانم پیام بدهم؟', en: 'Why can’t I send more messages?' },
  'support.faq.messageLimit.a': {
    fa: 'هر روز فقط با چند نفر تازه می‌شود گفتگو را شروع کرد. کسی که جوابتان را داده، دیگر محدودیتی ندارد. سهم تازه فردا می‌رسد، شاید یک ویدیو هم سهم امروز را بیشتر کند و با طلایی محدودیتی نیست. بعضی‌ها هم فقط از کسانی پیام می‌گیرند که خودشان لایک کرده‌اند.',
    en: 'You can begin only so many new chats a day. Once someone has answered, there’s no limit between you. You can start more tomorrow, a video may add one today, and Gold has no limit. Some people also take messages only from those they’ve liked.',
  },
  'support.faq.messageLimit.hits': {
    fa: 'پیام مسیج ارسال نمی‌شود محدودیت سقف گفتگو دایرکت بسته',
    en: 'messages limit can’t send chat direct cap closed',
  },
  'support.faq.viewers.q': { fa: 'چه کسی پروفایلم را دیده؟', en: 'Who viewed my profile?' },
  'support.faq.viewers.a': {
    fa: 'در زبانهٔ «من» روی عدد بازدیدها بزنید. تعدادشان را می‌بینید و با طلایی، نام و عکسشان را هم. کسی که ناشناس سر بزند، در فهرست نمی‌آید.',
    en: 'Tap the number of views in the Me tab. You see how many there were and, with Gold, who. Those who browse invisibly aren’t on the list.',
  },
  'support.faq.viewers.hits': {
    fa: 'بازدید بازدیدکننده کی دیده پروفایل چه کسی سر زده',
    en: 'viewers views who visited looked profile seen',
  },

  'support.faq.post.q': { fa: 'پستم کجاست؟', en: 'Where’s my post?' },
  'support.faq.post.a': {
    fa: 'بارگذاری تا وصل شدن اینترنت صبر می‌کند و خودش ادامه می‌دهد. پست‌های منتشرشده را در زبانهٔ «من» می‌بینید. اگر پستی حذف شده باشد، خبرش در اعلان‌ها می‌آید و دلیلش در «تنظیمات ← حریم خصوصی ← وضعیت حساب». همان‌جا می‌توانید پاسخ بدهید.',
    en: 'An upload waits for the internet and then goes on by itself. What’s published is in the Me tab. If a post was removed, a notification tells you, and Settings → Privacy → Account status says why. You can answer there.',
  },
  'support.faq.post.hits': {
    fa: 'پست منتشر نشد آپلود بارگذاری حذف شد عکس ویدیو گیر کرده',
    en: 'post missing upload stuck removed deleted video photo publish',
  },
  'support.faq.notif.q': { fa: 'چرا اعلان نمی‌گیرم؟', en: 'Why don’t I get notifications?' },
  'support.faq.notif.a': {
    fa: 'در «تنظیمات ← اعلان‌ها» ببینید آن دسته روشن است. ساعت سکوت فقط صدا و لرزش برنامهٔ باز را کم می‌کند. بعد در تنظیمات گوشی به کیورا اجازهٔ اعلان بدهید و آن را از حالت ذخیرهٔ باتری بیرون بیاورید.',
    en: 'See in Settings → Notifications that the kind you miss is on. Quiet hours only silence the open app. Then let Kivora notify you in your phone’s own settings, and take it out of battery saving.',
  },
  'support.faq.notif.hits': {
    fa: 'اعلان نوتیف نوتیفیکیشن نمی‌آید صدا باتری دیر می‌رسد خاموش',
    en: 'notifications notification push not coming late sound battery off',
  },
  'support.faq.invite.q': { fa: 'با دعوت دوستانم چه می‌گیرم؟', en: 'What do I get for inviting friends?' },
  'support.faq.invite.a': {
    fa: 'لینک یا کدتان را از زبانهٔ «من» بفرستید. دوست تازه‌واردی که با آن بیاید و مرحله‌های دعوت را کامل کند، معمولاً حساب می‌شود و هرچه تعدادشان بیشتر شود، جایزه هم بزرگ‌تر می‌شود.',
    en: 'Send your link or code from the Me tab. A new member who comes with it and completes the invite’s steps usually counts, and the more there are, the bigger the rewards.',
  },
  'support.faq.invite.hits': {
    fa: 'دعوت معرفی کد لینک دوست جایزه پاداش رفرال',
    en: 'invite referral code link friends reward bonus',
  },

  'support.faq.harass.q': { fa: 'کسی مزاحمم می‌شود', en: 'Someone is bothering me' },
  'support.faq.harass.a': {
    fa: 'در منوی ⋯ پروفایل یا گفتگو روی «گزارش» بزنید، بگویید چه شده و همان‌جا مسدودش کنید. گزارش را بررسی می‌کنیم و به او نمی‌گوییم چه کسی آن را داده است. اگر در خطرید، اول با پلیس ۱۱۰ تماس بگیرید.',
    en: 'Tap “Report” in the ⋯ menu of their profile or your chat, say what’s wrong, and block them right there. We look into your report and don’t say who sent it. If you’re in danger, call the police first: 110 in Iran.',
  },
  'support.faq.harass.hits': {
    fa: 'مزاحم میشه آزار تهدیدم میکنه توهین کردن فحش داده ترس بلاک مسدود اخاذی جنسی لختی کودک بچه فرزندم نوجوان',
    en: 'harass bother threat threatening insult abuse scared block blackmail stalking sexual nudes child minor underage',
  },
  'support.faq.report.q': { fa: 'بعد از گزارش چه می‌شود؟', en: 'What happens after I report?' },
  'support.faq.report.a': {
    fa: 'یک نفر گزارش را می‌خواند و فوری‌ها جلوترند. اگر قاعده‌ای زیر پا رفته باشد، محتوا حذف یا حساب محدود یا بسته می‌شود و به شما خبر می‌دهیم. گزارش محرمانه می‌ماند.',
    en: 'A person reads it, urgent ones first. If a rule was broken, the content goes, or the account is restricted or closed, and we let you know. Your report stays confidential.',
  },
  'support.faq.report.hits': {
    fa: 'گزارش ریپورت شکایت تخلف بررسی نتیجه محرمانه',
    en: 'report reported complaint review result confidential rules',
  },
  'support.faq.photoRules.q': { fa: 'چه عکسی پذیرفته نمی‌شود؟', en: 'Which photos aren’t allowed?' },
  'support.faq.photoRules.a': {
    fa: 'عکس برهنه یا جنسی، عکس کس دیگری به‌جای خودتان، تصویر خشونت و هر چیزی که شماره یا اطلاعات دیگران را نشان بدهد. عکس‌ها پیش از انتشار بررسی می‌شوند. اگر فکر می‌کنید اشتباهی شده، به ما بنویسید.',
    en: 'Nude or sexual ones, someone else’s in place of yours, violence, and anything that shows other people’s numbers or details. Photos are checked before they’re published. If you think we got it wrong, write to us.',
  },
  'support.faq.photoRules.hits': {
    fa: 'عکس رد شد قانون برهنه ممنوع پذیرفته نشد حذف تصویر',
    en: 'photo rejected rules nude allowed picture removed not accepted',
  },
} satisfies Words<'support'>
