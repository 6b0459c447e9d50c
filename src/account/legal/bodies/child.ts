import { CHILD_SAFETY_MAIL, WEBSITE } from '#/core/build/addresses'
import { docHeading, docItem, docNote, docParagraph, docWarning } from '#/core/text/docBlocks'
import type { LegalDoc } from '../legalDocs'

export default {
  summary: {
    fa: 'کیورا فقط برای بزرگ‌سالان است. با سوءاستفاده از کودکان هیچ مدارایی نداریم: محتوا حذف می‌شود، حساب بسته می‌شود و موضوع به مراجع قانونی می‌رسد.',
    en: 'Kivora is for adults only. We do not tolerate the abuse of children: the content is removed, the account is closed, and the authorities are told.',
  },
  blocks: [
    docHeading('معیار ما', 'Our standard'),
    docWarning(
      'هر شکل سوءاستفاده یا بهره‌کشی جنسی از کودکان ممنوع است: عکس، ویدیو، نقاشی یا نوشتهٔ جنسی دربارهٔ فرد زیر ۱۸ سال، گفتگوی جنسی با او، جلب اعتمادش به این قصد، و خواستن یا پخش کردن چنین محتوایی. نتیجه همیشه یکی است: حذف محتوا، بسته شدن همیشگی حساب و گزارش به مراجع قانونی.',
      'Child sexual abuse and exploitation is forbidden in every form: sexual photos, videos, drawings or texts about anyone under 18, sexual talk with a minor, winning their trust to that end, and asking for such content or passing it on. The outcome is always the same: the content is removed, the account is closed for good, and it is reported to the authorities.',
    ),
    docParagraph(
      'هیچ فرد زیر ۱۸ سالی نمی‌تواند در کیورا حساب داشته باشد، حتی با اجازهٔ پدر و مادر.',
      'Nobody under 18 may have an account, not even with their parents’ permission.',
    ),

    docHeading('سن را چطور کنترل می‌کنیم', 'How we check age'),
    docItem(
      'چرخ سال تولد ۱۸ سال پیش تمام می‌شود و تاریخی که سن را کمتر از ۱۸ نشان دهد پذیرفته نمی‌شود.',
      'The wheel for the year of birth ends 18 years ago, and a date that makes someone younger is refused.',
    ),
    docItem(
      'تاریخ تولد را هر کس خودش وارد می‌کند یا از آن می‌گذرد. پس اگر کسی زیر ۱۸ سال به نظر می‌رسد، گزارشش کنید.',
      'People enter their date of birth themselves, or skip it. So if someone seems to be under 18, report them.',
    ),
    docItem(
      `گزارش حساب فرد زیر ۱۸ سال که به ${CHILD_SAFETY_MAIL} برسد، خارج از نوبت بررسی می‌شود.`,
      `Reports of an account under 18 that reach ${CHILD_SAFETY_MAIL} are handled out of turn.`,
    ),
    docItem('تا پایان بررسی، امکانات آن حساب محدود است.', 'While the review runs, that account is limited.'),
    docItem(
      'اگر صاحبش زیر ۱۸ سال باشد، حساب بسته و داده‌هایش حذف می‌شود.',
      'If its owner is under 18, the account is closed and its data deleted.',
    ),

    docHeading('اگر چیزی دیدید', 'If you see something'),
    docParagraph(
      `همان‌جا از منوی ⋯ گزارشش کنید: «چیز دیگر» را بزنید و بنویسید چه دیده‌اید. به ${CHILD_SAFETY_MAIL} هم بنویسید که صف جدایی دارد. محتوا را ذخیره نکنید و برای کسی نفرستید، حتی به‌عنوان مدرک.`,
      `Report it on the spot, from the ⋯ menu: choose “Something else” and write what you saw. Also write to ${CHILD_SAFETY_MAIL}, which has its own queue. Don’t save the content or send it to anyone, not even as proof.`,
    ),
    docParagraph(
      'اگر کودکی همین حالا در خطر است، با پلیس تماس بگیرید. در ایران شمارهٔ پلیس ۱۱۰ و شمارهٔ اورژانس اجتماعی ۱۲۳ است.',
      'If a child is in danger right now, call the police. In Iran the police answer on 110 and the social emergency service on 123.',
    ),

    docHeading('ما چه می‌کنیم', 'What we do'),
    docItem(
      'خود گوشی، عکس و ویدیو را پیش از ارسال از نظر برهنگی بررسی می‌کند.',
      'The phone itself checks photos and videos for nudity before they are sent.',
    ),
    docItem('گزارش‌های ایمنی کودکان را پیش از همه بررسی می‌کنیم.', 'We look at child safety reports before all others.'),
    docItem('محتوا را بی‌درنگ برمی‌داریم و حساب را می‌بندیم.', 'We take the content down without delay and close the account.'),
    docItem('مدارک را حفظ می‌کنیم و به مراجع قانونی می‌دهیم.', 'We secure the evidence and hand it to the authorities.'),

    docHeading('تماس', 'Contact'),
    docParagraph(
      `برای هر موضوعی دربارهٔ ایمنی کودکان به ${CHILD_SAFETY_MAIL} بنویسید. این نشانی از صف عادی پشتیبانی جداست.`,
      `For anything about child safety, write to ${CHILD_SAFETY_MAIL}. It is read apart from the normal support queue.`,
    ),
    docNote(
      `این سند الزامات ایمنی کودکان در فروشگاه‌های برنامه را هم پوشش می‌دهد و در ${WEBSITE} منتشر شده است.`,
      `This document also meets the child safety requirements of the app stores. It is published at ${WEBSITE}.`,
    ),
  ],
} satisfies LegalDoc
