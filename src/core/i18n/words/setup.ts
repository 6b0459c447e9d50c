/*
 * Provides the Persian and English text for filling in a profile step by step: name and intro,
 * birth date and gender, photo, interests, city, and an optional check of selfies against the
 * profile photo. Beside the titles and field labels, it tells people who can see what they enter,
 * so these sentences are promises about how the app treats their data. Wording shared with other
 * screens comes from `../phrases`; the rest is written here. The selfie entries cover the longest
 * path, from the three poses through sending and waiting to approval, a retry or a refusal.
 */
import { BIRTHDAY_SEEN, DONE, GENDER, NAME, PHOTO_VERIFICATION, SEND } from '../phrases'
import type { Words } from '../words'

/**
 * Keep the promises here in step with what the app does: photo location and other hidden data
 * removed before sending, selfies unseen by other users and deleted within 30 days of the review,
 * 18 as the lowest age. Those numbers are typed in both languages, in Persian digits in `fa`. A
 * fourth pose would also mean rewording `setup.verify.sub`, which says three. `setup.verify.retry`
 * is for unclear pictures and `setup.verify.rejected` for a face that didn't match, so they give
 * different advice. In `setup.interests.min`, `{n}` is the least allowed, but in
 * `setup.interests.count` it is the number chosen: 3 with a max of 10 reads "3 of 10".
 */
export const setup = {
  'setup.cta.done': DONE,

  'setup.name.title': { fa: 'شما را چه صدا کنیم؟', en: 'What should we call you?' },
  'setup.name.sub': {
    fa: 'این نام روی کارت شما دیده می‌شود. لازم نیست نام شناسنامه‌ای باشد.',
    en: 'This name shows on your card. It needn’t be your legal name.',
  },
  'setup.name.label': NAME,
  'setup.name.placeholder': { fa: 'مثلاً نیلوفر یا آرش', en: 'Niloufar or Arash, say' },
  'setup.name.visibility': { fa: 'نام و معرفی شما را همه می‌بینند.', en: 'Everyone can see your name and intro.' },
  'setup.bio.label': { fa: 'معرفی کوتاه (اختیاری)', en: 'Short intro (optional)' },
  'setup.bio.placeholder': { fa: 'چه چیزی حالتان را خوب می‌کند؟', en: 'What makes your day?' },
  'setup.bio.hint': { fa: 'با یک معرفی کوتاه، سر صحبت راحت‌تر باز می‌شود.', en: 'An intro makes it easier to start a chat.' },
  'setup.bio.left': { fa: '{n} حرف مانده', en: '{n} left' },

  'setup.basics.title': { fa: 'کِی به دنیا آمده‌اید؟', en: 'When were you born?' },
  'setup.basics.sub': {
    fa: 'برای ۱۸ سال به بالا، و برای پیدا کردن هم‌سن‌ها',
    en: 'For 18 and over, and to find people your age',
  },
  'setup.basics.day': { fa: 'روز', en: 'Day' },
  'setup.basics.month': { fa: 'ماه', en: 'Month' },
  'setup.basics.year': { fa: 'سال', en: 'Year' },
  'setup.basics.pick': { fa: 'تاریخ تولدتان را انتخاب کنید', en: 'Choose your date of birth' },
  'setup.basics.age': { fa: '{n} ساله', en: '{n|year|years} old' },
  'setup.basics.visibility': BIRTHDAY_SEEN,
  'setup.gender.label': GENDER,
  'setup.gender.woman': { fa: 'زن', en: 'Woman' },
  'setup.gender.man': { fa: 'مرد', en: 'Man' },
  'setup.gender.other': { fa: 'نمی‌خواهم بگویم', en: 'I’d rather not say' },

  'setup.photo.title': { fa: 'عکس پروفایل', en: 'Your photo' },
  'setup.photo.sub': {
    fa: 'اولین چیزی که دیگران از شما می‌بینند. بعداً هم می‌شود عوضش کرد.',
    en: 'The first thing others see of you. You can change it any time.',
  },
  'setup.photo.visibility': {
    fa: 'عکس اصلی را همه می‌بینند. جای عکس‌برداری و دیگر داده‌های پنهانش پیش از ارسال پاک می‌شود.',
    en: 'Everyone can see your main photo. Where it was taken and its other hidden data are removed before it’s sent.',
  },

  'setup.interests.title': { fa: 'به چه چیزهایی علاقه دارید؟', en: 'What do you love?' },
  'setup.interests.sub': {
    fa: 'چند تا انتخاب کنید تا آدم‌های هم‌سلیقه را پیشنهاد بدهیم.',
    en: 'Choose a few, and we’ll suggest people who love them too.',
  },
  'setup.interests.min': { fa: 'دست‌کم {n} تا انتخاب کنید', en: 'Choose at least {n}' },
  'setup.interests.more': { fa: 'حداکثر {max} تا', en: 'Up to {max}' },
  'setup.interests.count': { fa: '{n} از {max}', en: '{n} of {max}' },
  'setup.interests.search': { fa: 'جستجوی علاقه‌ها', en: 'Search interests' },
  'setup.interests.none': { fa: 'چیزی با این نام نیست', en: 'Nothing by that name' },

  'setup.place.title': { fa: 'کجا دیده شوید؟', en: 'Where should you show up?' },
  'setup.place.sub': { fa: 'هر وقت بخواهید، می‌توانید عوضش کنید.', en: 'You can change this any time.' },
  'setup.place.manual': { fa: 'انتخاب شهر', en: 'Choose a city' },
  'setup.place.manual.sub': { fa: 'همه آن را می‌بینند', en: 'Everyone can see it' },
  'setup.place.manual.chosen': { fa: '{city}، به انتخاب شما', en: '{city}, your choice' },
  'setup.place.manual.label': { fa: 'شهرتان را همه می‌بینند.', en: 'Everyone can see your city.' },
  'setup.place.manual.explain': {
    fa: 'کیورا جای گوشی را نمی‌خواند و کسی جای دقیقتان را نمی‌بیند.',
    en: 'Kivora doesn’t read where your phone is, so nobody sees your exact place.',
  },
  'setup.place.off': { fa: 'بدون شهر', en: 'Without a city' },
  'setup.place.off.sub': { fa: 'شاید دیگران در «اطراف» پیدایتان نکنند', en: 'Others may not find you in Around' },
  'setup.place.off.explain': {
    fa: 'پروفایلتان شهری نشان نمی‌دهد. کارت‌ها از همهٔ کشور می‌آیند و فاصله ندارند.',
    en: 'Your profile shows no city. Cards come from the whole country and show no distance.',
  },
  'setup.review.row.birth': { fa: 'تاریخ تولد', en: 'Date of birth' },
  'setup.review.row.exact': { fa: 'جای دقیق', en: 'Exact place' },
  'setup.review.hidden': { fa: 'پنهان', en: 'Hidden' },
  'setup.review.never': { fa: 'هیچ‌وقت', en: 'Never' },
  'setup.consent.record': { fa: 'نسخهٔ {v}، {d}', en: 'Version {v}, {d}' },
  'setup.review.place.device': { fa: 'جای این گوشی', en: 'Where this phone is' },
  'setup.review.place.manual': { fa: 'شهری که انتخاب کرده‌اید', en: 'The city you chose' },
  'setup.city.title': { fa: 'انتخاب شهر', en: 'Choose a city' },
  'setup.city.search': { fa: 'نام شهر یا استان', en: 'City or province' },
  'setup.city.none': { fa: 'شهری با این نام پیدا نشد', en: 'No city by that name' },

  'setup.verify.title': PHOTO_VERIFICATION,
  'setup.verify.sub': {
    fa: 'سه سلفی کوتاه می‌گیرید و تیم کیورا آن‌ها را با عکس پروفایلتان مقایسه می‌کند. این قدم اختیاری است.',
    en: 'Take three quick selfies, and the Kivora team compares them with your profile photo. This step is optional.',
  },
  'setup.verify.sub.waiting': {
    fa: 'سلفی‌هایتان رسید. یک نفر آن‌ها را با عکس پروفایلتان مقایسه می‌کند.',
    en: 'Your selfies have arrived. Someone will compare them with your profile photo.',
  },
  'setup.verify.sub.done': { fa: 'سلفی‌هایتان با عکس پروفایلتان یکی بود.', en: 'Your selfies match your profile photo.' },
  'setup.verify.pose1': { fa: 'روبه‌رو را نگاه کنید', en: 'Look straight ahead' },
  'setup.verify.pose2': { fa: 'لبخند بزنید', en: 'Smile' },
  'setup.verify.pose3': { fa: 'سرتان را کمی بچرخانید', en: 'Turn your head a little' },
  'setup.verify.pick.sub': {
    fa: 'چهره‌تان باید در عکس اصلی روشن باشد. سلفی‌ها را با همان مقایسه می‌کنیم.',
    en: 'Your main photo should show your face clearly. It’s what your selfies are compared with.',
  },
  'setup.verify.needsPhoto': {
    fa: 'تیک قرمز یعنی یک نفر سلفی‌هایتان را با عکستان مقایسه کرده است. پس اول عکسی از خودتان بگذارید.',
    en: 'The red tick means that someone compared your selfies with your photo, so add a photo of yourself first.',
  },
  'setup.verify.addPhoto': { fa: 'افزودن عکس', en: 'Add a photo' },
  'setup.verify.changePhoto': { fa: 'عوض کردن عکس', en: 'Change photo' },
  'setup.verify.side.photo': { fa: 'عکس پروفایل', en: 'Profile photo' },
  'setup.verify.side.selfie': { fa: 'سلفی شما', en: 'Your selfie' },
  'setup.verify.start': { fa: 'گرفتن سلفی', en: 'Take the selfies' },
  'setup.verify.step': { fa: '{n} از {of}', en: '{n} of {of}' },
  'setup.verify.shoot': { fa: 'گرفتن عکس', en: 'Take the picture' },
  'setup.verify.send': SEND,
  'setup.verify.again': { fa: 'از نو', en: 'Start over' },
  'setup.verify.sendFailed': {
    fa: 'شاید فرستاده نشده باشد. اتصال را بررسی کنید و دوباره بزنید؛ عکس‌ها همین‌جا می‌مانند.',
    en: 'It may not have been sent. Check your connection and tap again: your pictures stay here.',
  },
  'setup.verify.private': { fa: 'این عکس‌ها را هیچ کاربری نمی‌بیند', en: 'No other user sees these pictures' },
  'setup.verify.pending': { fa: 'در حال بررسی', en: 'Being reviewed' },
  'setup.verify.pending.sub': {
    fa: 'معمولاً چند ساعت طول می‌کشد. نتیجه را به شما خبر می‌دهیم.',
    en: 'This usually takes a few hours. We’ll let you know the result.',
  },
  'setup.verify.verified': { fa: 'عکس تأییدشده', en: 'Photo verified' },
  'setup.verify.verified.sub': {
    fa: 'تیک قرمز کنار نامتان است. اگر عکس پروفایل را عوض کنید، برداشته می‌شود و با تأیید سلفی تازه برمی‌گردد.',
    en: 'The red tick is next to your name. If you change your profile photo, you lose it until new selfies are approved.',
  },
  'setup.verify.retry': {
    fa: 'عکس‌ها روشن نبودند. با نور بیشتر و همهٔ چهره در کادر، یک بار دیگر امتحان کنید.',
    en: 'The pictures weren’t clear. Try again with more light and your whole face in the frame.',
  },
  'setup.verify.rejected': {
    fa: 'سلفی‌هایتان با عکس پروفایلتان یکی نبود. می‌توانید دوباره بفرستید.',
    en: 'Your selfies didn’t match your profile photo. You can send new ones.',
  },
  'setup.verify.visibility': {
    fa: 'سلفی جدا از عکس پروفایل نگه داشته می‌شود، هیچ کاربری آن را نمی‌بیند و حداکثر ۳۰ روز پس از بررسی پاک می‌شود.',
    en: 'Your selfies are kept apart from your profile photo, no user sees them, and they’re deleted within 30 days of the review.',
  },
  'setup.verify.policy': { fa: 'قواعد تأیید عکس', en: 'How photo verification works' },
  'setup.verify.noCamera': {
    fa: 'کیورا اینجا نمی‌تواند دوربین را باز کند. می‌توانید از این قدم بگذرید.',
    en: 'Kivora can’t open a camera here. You can skip this step.',
  },
  'setup.verify.busyCamera': {
    fa: 'دوربین باز نشد. شاید دستگاهتان دوربین ندارد یا برنامهٔ دیگری از آن استفاده می‌کند.',
    en: 'The camera didn’t open. There may be none, or another app is using it.',
  },
  'setup.verify.denied': {
    fa: 'کیورا اجازهٔ دوربین ندارد. می‌توانید در تنظیمات گوشی اجازه بدهید.',
    en: 'Kivora may not use the camera. You can allow it in your phone’s settings.',
  },
} satisfies Words<'setup'>
