/*
 * Produces the privacy policy, the widest of these documents, as a constant object with a
 * bilingual summary and an ordered list of blocks. It opens with a table of the data collected,
 * then explains location, the selfie, legal bases, who sees what, advertising, rights and
 * security. Several sections state a rule briefly and send the reader to another document by its
 * title, such as the Location Policy or Data Retention & Deletion. Those titles are plain text
 * inside strings, so renaming a document doesn't update them here. The repeated facts, such as the
 * selfie's 30 days or the distance band, must agree with those documents.
 */
import { PRIVACY_MAIL } from '#/core/build/addresses'
import { docHeading, docItem, docNote, docParagraph, docRow, docWarning } from '#/core/text/docBlocks'
import type { LegalDoc } from '../legalDocs'

/**
 * Each docRow takes the Persian label, the English label, the Persian value, then the English
 * value. In this table a value has three parts split by " · ", in the order that the opening
 * paragraph announces: purpose, whether it is required, who sees it. For the email row that gives
 * "Signing in and recovering the account", "required, except for guests" and "no other user sees
 * it". Keep the order and both separators in new rows, or the paragraph no longer explains them.
 * The legal bases are introduced as "one of four reasons" and followed by four items, so the count
 * changes with the list.
 */
export default {
  summary: {
    fa: 'خلاصه‌اش این است: جای دقیق شما به هیچ‌کس نشان داده نمی‌شود و از تاریخ تولدتان، دیگران فقط سن را می‌بینند. دوستانتان از روز تولد باخبر می‌شوند، مگر خاموشش کنید. سلفی تأیید عکس جدا نگه داشته و پس از بررسی پاک می‌شود. هر وقت بخواهید می‌توانید حساب و داده‌هایتان را پاک کنید.',
    en: 'The short version: nobody ever sees your exact location, and of your date of birth, others see only your age. Friends are told when it’s your birthday, unless you turn that off. The verification selfie is kept apart and deleted after the review. You can erase your account and its data at any time.',
  },
  blocks: [
    docHeading('چه چیزی را و چرا نگه می‌داریم', 'What we collect, and why'),
    docParagraph(
      'هر ردیف می‌گوید داده به چه کار می‌آید، دادنش لازم است یا اختیاری، و چه کسی آن را می‌بیند.',
      'Each line says what the data is for, whether you have to give it, and who sees it.',
    ),
    docRow(
      'شمارهٔ موبایل یا ایمیل',
      'Mobile number or email address',
      'ورود به حساب و بازیابی آن · لازم، جز برای مهمان‌ها · هیچ کاربری نمی‌بیند',
      'Signing in and recovering the account · required, except for guests · no other user sees it',
    ),
    docRow(
      'نام نمایشی',
      'Display name',
      'نامی که با آن صدایتان می‌کنند · اختیاری · همه می‌بینند',
      'What others call you · optional · everyone sees it',
    ),
    docRow(
      'تاریخ تولد',
      'Date of birth',
      'اطمینان از اینکه بزرگ‌سالید · در شروع می‌پرسیم، ولی می‌شود از آن گذشت · دیگران فقط سنتان را می‌بینند؛ روز تولد به دوستانتان یادآوری می‌شود، مگر خاموشش کنید',
      'Making sure that you are an adult · asked at the start, but you can skip it · others see only your age; friends are reminded of your birthday unless you turn that off',
    ),
    docRow(
      'جنسیت',
      'Gender',
      'پیدا کردن آدم‌ها و پیدا شدن · اختیاری · در پروفایل نوشته نمی‌شود، ولی دیگران با آن فیلتر می‌کنند',
      'Finding people and being found · optional · your profile doesn’t show it, but others can filter by it',
    ),
    docRow(
      'عکس پروفایل',
      'Profile photo',
      'تا دیگران شما را بشناسند · اختیاری · همه می‌بینند؛ داده‌های پنهان عکس، مثل محل گرفتنش، پیش از ارسال پاک می‌شود',
      'So that people recognise you · optional · everyone sees it; hidden data, such as where it was taken, is removed before sending',
    ),
    docRow(
      'علاقه‌ها و معرفی',
      'Interests and bio',
      'پیدا کردن حرف مشترک · اختیاری · همه می‌بینند',
      'Finding things in common · optional · everyone sees them',
    ),
    docRow(
      'شهر',
      'City',
      'پیدا کردن آدم‌های اطراف · اختیاری · همه نام شهر و بازهٔ فاصله را می‌بینند، مگر خاموششان کنید',
      'Finding people around you · optional · everyone sees its name and a distance band, unless you turn them off',
    ),
    docRow(
      'سلفی تأیید عکس',
      'Verification selfie',
      'تأیید عکس پروفایل · اختیاری · فقط بررسی‌کننده می‌بیند',
      'Verifying your profile photo · optional · only the reviewer sees it',
    ),
    docRow(
      'پیام‌ها',
      'Messages',
      'رساندن حرف شما به گیرنده · اختیاری · شما و طرف گفتگو می‌بینید، و بررسی‌کننده اگر گزارش شود',
      'Taking your words to the other person · optional · the two of you see them, and a reviewer if one is reported',
    ),
    docRow(
      'داده‌های دستگاه و گزارش کار برنامه',
      'Device and log data',
      'امنیت، رفع خطا و بهتر کردن برنامه · خودکار · تیم فنی می‌بیند، و بخشی را سرویس آمار',
      'Security, repairing faults and improving the app · automatic · the technical team sees it, and an analytics service sees a part',
    ),
    docRow(
      'سوابق خرید',
      'Purchase records',
      'تحویل خرید و حسابداری · خودکار با هر خرید · تیم مالی و پشتیبانی می‌بیند',
      'Delivering what you bought, and accounting · automatic with each purchase · accounting and support see them',
    ),

    docHeading('موقعیت مکانی', 'Location'),
    docWarning(
      'کیورا جای گوشی شما را نمی‌خواند. جای شما در کیورا شهری است که خودتان انتخاب می‌کنید.',
      'Kivora never reads your phone’s position. Your place on Kivora is the city that you choose.',
    ),
    docItem('فاصله فقط به شکل بازه دیده می‌شود، نه عدد دقیق.', 'Distance shows only as a band, never as an exact number.'),
    docItem('اجازهٔ موقعیت مکانی را از شما نمی‌خواهیم.', 'We don’t ask you for the location permission.'),
    docItem(
      'شهر و فاصله را می‌توانید در «تنظیمات ← حریم خصوصی» پنهان کنید.',
      'You can hide your city and your distance in Settings → Privacy.',
    ),
    docItem('هر کس می‌تواند هر شهری را انتخاب کند، حتی اگر آنجا نباشد.', 'Anyone can choose any city, even if they aren’t there.'),
    docParagraph('جزئیات در سند «موقعیت مکانی» آمده است.', 'The Location Policy has the details.'),

    docHeading('سلفی تأیید عکس', 'The verification selfie'),
    docWarning(
      'از تشخیص چهره استفاده نمی‌کنیم. یک نفر از تیم کیورا سلفی را با عکس پروفایل مقایسه می‌کند.',
      'We use no face recognition. A person on our team compares the selfie with your profile photo.',
    ),
    docParagraph(
      'سلفی جدا از عکس پروفایل نگه داشته می‌شود، هیچ کاربری آن را نمی‌بیند و حداکثر ۳۰ روز پس از نتیجه پاک می‌شود.',
      'The selfie is kept apart from your profile photo, no user ever sees it, and it is deleted at most 30 days after the decision.',
    ),

    docHeading('مبنای قانونی', 'Legal bases'),
    docParagraph('فقط به یکی از این چهار دلیل از داده‌هایتان استفاده می‌کنیم:', 'We use your data only for one of four reasons:'),
    docItem(
      'قراردادمان با شما: بدون بعضی داده‌ها، مثل راه ورود به حساب، کیورا کار نمی‌کند.',
      'Our agreement with you: without some data, such as a way to sign in, Kivora can’t work.',
    ),
    docItem(
      'رضایت شما: برای شهر و سلفی. هر وقت بخواهید می‌توانید آن را پس بگیرید.',
      'Your consent: for your city and the selfie. You can withdraw it at any time.',
    ),
    docItem('تکلیف قانونی: مثل نگه داشتن سوابق مالی.', 'A legal duty: such as keeping financial records.'),
    docItem(
      'منفعت مشروع: مثل جلوگیری از کلاهبرداری و آزار، تا جایی که حقوق شما را زیر پا نگذارد.',
      'Legitimate interest: such as preventing fraud and harassment, as long as your rights don’t weigh more.',
    ),

    docHeading('چه کسی داده‌ها را می‌بیند', 'Who sees your data'),
    docItem(
      'دیگران: کارت و پست‌های شما را. پروفایلتان در وب هم صفحه‌ای دارد که موتورهای جستجو پیدایش می‌کنند، مگر در «تنظیمات ← حریم خصوصی» خاموشش کنید. عضوهای طلایی می‌بینند که پروفایل یا پستشان را دیده‌اید، مگر «بازدید ناشناس» را روشن کنید که آن هم برای طلایی‌هاست.',
      'Other people: your card and your posts. Your profile also has a page on the web that search engines can find, unless you turn it off in Settings → Privacy. Gold members see that you looked at their profile or posts, unless you turn on “Browse invisibly”, which needs Gold, too.',
    ),
    docItem('تیم کیورا: فقط کسی که برای کارش لازم دارد.', 'The Kivora team: only those who need it for their work.'),
    docItem(
      'شرکت‌هایی که برای ما کار می‌کنند، مثل فرستندهٔ کد ورود یا درگاه پرداخت: فقط همان داده‌ای که کارشان لازم دارد. سرویس آمار می‌فهمد کدام صفحه‌ها را باز می‌کنید، در آن‌ها چه می‌کنید، گوشی‌تان چیست و طلایی هستید یا نه، اما نام، شماره، ایمیل و پیام‌هایتان را نمی‌گیرد.',
      'Companies that work for us, such as those that send sign-in codes or handle payments: only the data that their task needs. An analytics service learns which screens you open, what you do there, what phone you have and whether you are a Gold member, but it doesn’t get your name, number, email address or messages.',
    ),
    docParagraph(
      'سوءاستفاده از کودکان را خودمان به مراجع قانونی گزارش می‌کنیم. در موارد دیگر فقط با دستور معتبر قانونی، و فقط به اندازهٔ همان دستور، به آن‌ها داده می‌دهیم.',
      'We report the abuse of children to the authorities ourselves. Otherwise they get data only on a valid legal order, and no more than it asks for.',
    ),

    docHeading('تبلیغات', 'Advertising'),
    docParagraph(
      'داده‌هایتان را نمی‌فروشیم و نام، شماره، پیام یا موقعیت شما را به تبلیغ‌دهنده نمی‌دهیم. شبکه‌هایی که ویدیوی تبلیغاتی پخش می‌کنند ممکن است داده‌های فنی گوشی، مثل شناسهٔ تبلیغاتی آن، را بخوانند.',
      'We don’t sell your data, and we give advertisers neither your name, number or messages nor your location. The networks that play video ads may read technical data of your phone, such as its advertising ID.',
    ),

    docHeading('حقوق شما', 'Your rights'),
    docParagraph(
      `این حقوق را از «تنظیمات ← حریم خصوصی» به کار می‌گیرید. هر کاری را که آنجا نبود، از ${PRIVACY_MAIL} بخواهید.`,
      `You exercise these in Settings → Privacy. For anything that you don’t find there, write to ${PRIVACY_MAIL}.`,
    ),
    docItem('ببینید چه داده‌هایی از شما داریم.', 'See what data we have about you.'),
    docItem('داده‌های نادرست را اصلاح کنید.', 'Correct what is wrong.'),
    docItem('نسخه‌ای از داده‌هایتان بگیرید.', 'Get a copy of your data.'),
    docItem('حساب و داده‌هایتان را حذف کنید.', 'Delete your account and its data.'),
    docItem('رضایتی را که داده‌اید پس بگیرید.', 'Withdraw a consent that you gave.'),
    docItem('به شیوهٔ استفاده از داده‌هایتان اعتراض کنید.', 'Object to the way we use your data.'),

    docHeading('تا کی نگه می‌داریم', 'How long we keep it'),
    docParagraph(
      'عمر هر نوع داده در سند «نگهداری و حذف داده‌ها» آمده است.',
      'Data Retention & Deletion says how long each kind of data lives.',
    ),

    docHeading('کودکان و نوجوانان', 'Children'),
    docParagraph(
      'کیورا فقط برای افراد ۱۸ سال به بالاست. سند «ایمنی کودکان» می‌گوید چطور مراقب این شرط هستیم.',
      'Kivora is only for people aged 18 and over. Child Safety says how we enforce that.',
    ),

    docHeading('داده‌ها در خارج از کشور', 'Data outside the country'),
    docParagraph(
      'اعلان‌ها با متنشان، تصویر نقشه و داده‌های سرویس آمار ممکن است از سرورهای خارج از ایران بگذرند. سرویس نقشه نشانی اینترنتی گوشی و بخشی از نقشه را که باز کرده‌اید می‌بیند.',
      'Notifications with their text, the map’s images and the analytics service’s data may pass through servers outside Iran. The map service sees your phone’s internet address and the part of the map that you open.',
    ),

    docHeading('امنیت', 'Security'),
    docItem('ارتباط برنامه با سرورهای ما رمزنگاری می‌شود.', 'The connection between the app and our servers is encrypted.'),
    docItem('دسترسی تیم ما به داده‌ها محدود است و ثبت می‌شود.', 'Our team’s access to data is limited and logged.'),
    docItem(
      'در «تنظیمات ← امنیت» می‌توانید رمز بگذارید، ورود دومرحله‌ای را روشن کنید و دستگاه‌هایتان را ببینید.',
      'In Settings → Security you can set a password, turn on two-step sign-in and see your devices.',
    ),
    docNote(
      'اگر رخنه‌ای داده‌هایتان را به خطر بیندازد، بی‌درنگ خبرتان می‌کنیم و می‌گوییم چه شده و چه باید کرد.',
      'If a breach puts your data at risk, we tell you without delay what happened and what to do.',
    ),

    docHeading('تغییر این متن', 'Changes'),
    docParagraph(
      'تغییرهای مهم را پیش از اجرا در برنامه خبر می‌دهیم. نسخه و تاریخ هر سند بالای آن نوشته شده است.',
      'We announce important changes in the app before they apply. Every document shows its version and date at the top.',
    ),
  ],
} satisfies LegalDoc
