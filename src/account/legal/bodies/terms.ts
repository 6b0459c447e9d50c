/*
 * Supplies the wording of the terms that a user accepts, as a short summary and a run of typed
 * blocks, with Persian first and English second in each pair. The block builders keep both
 * languages of a sentence together, so a change of meaning in one needs the same change beside it.
 * `loadLegalDoc` finds the object by its path, `./bodies/terms.ts` for the id `terms`, and imports
 * it only when asked. Title, version and first day are kept in `LEGAL_DOCS`, so editing a sentence
 * here leaves the version as it was. The mail addresses are inserted from shared constants, in
 * both languages.
 */
import { PRIVACY_MAIL, SUPPORT_MAIL } from '#/core/build/addresses'
import { docHeading, docItem, docNote, docParagraph, docWarning } from '#/core/text/docBlocks'
import type { LegalDoc } from '../legalDocs'

/**
 * Must stay the default export, because the glob in `loadLegalDoc` takes `default` from the
 * module. `satisfies` checks the shape here, which the glob's type argument can't do. The test
 * expects a heading first, and in total 12 headings, 17 paragraphs, 8 items, 1 note and 1 warning:
 * one more item under “Who can join” makes that 8 a 9 in its table. Persian text needs Persian
 * digits, as ۷ beside the English 7, and no space before punctuation. Addresses are cut out before
 * that check, so a Persian sentence with an address right before its full stop would leave such a
 * space and fail.
 */
export default {
  summary: {
    fa: 'این متن قرارداد شما و کیوراست. کیورا برای بزرگ‌سالان است، هر نفر یک حساب دارد و آنچه منتشر می‌کنید مال خودتان می‌ماند. اگر حسابی را محدود کنیم یا ببندیم، دلیلش را می‌گوییم.',
    en: 'This is the agreement between you and Kivora. Kivora is for adults, each person has one account, and what you post stays yours. If we restrict or close an account, we say why.',
  },
  blocks: [
    docHeading('کیورا چیست', 'What Kivora is'),
    docParagraph(
      'کیورا جایی برای آشنا شدن با آدم‌های تازه، گفتگو و بازی است.',
      'Kivora is a place to meet new people, to talk and to play games.',
    ),
    docParagraph(
      '«ما» در این متن یعنی گردانندگان کیورا. با ورود به کیورا این شرایط را می‌پذیرید. «قواعد رفتار» هم بخشی از همین قرارداد است.',
      '“We” means the people who run Kivora. By signing in, you accept these terms. The Community Guidelines are part of them.',
    ),

    docHeading('چه کسی می‌تواند عضو شود', 'Who can join'),
    docItem('دست‌کم ۱۸ سال دارید. این شرط هیچ استثنایی ندارد.', 'You are at least 18. There are no exceptions.'),
    docItem('جز حساب مهمان، فقط یک حساب دارید.', 'Apart from a guest account, you have only one account.'),
    docItem('مشخصاتی که می‌دهید درست و مال خودتان است.', 'The details you give are true, and your own.'),
    docItem(
      'اگر حسابتان به‌خاطر تخلف بسته شده باشد، حساب تازه نمی‌سازید.',
      'If your account was closed for breaking the rules, you don’t open a new one.',
    ),

    docHeading('حساب شما', 'Your account'),
    docParagraph(
      'معمولاً با ایمیل و یک کد یک‌بارمصرف وارد می‌شوید. این کد را به هیچ‌کس ندهید. تیم کیورا هم هرگز آن را از شما نمی‌خواهد.',
      'You usually sign in with your email address and a one-time code. Never give that code to anyone. The Kivora team never asks for it.',
    ),
    docParagraph(
      'مسئول کارهایی که از حسابتان انجام می‌شود خود شما هستید. اگر فکر می‌کنید کس دیگری وارد آن شده، در «تنظیمات ← امنیت» دستگاه‌های دیگر را خارج کنید و به پشتیبانی خبر بدهید.',
      'You answer for what is done from your account. If you think someone else got in, sign out the other devices in Settings → Security and tell support.',
    ),

    docHeading('آنچه منتشر می‌کنید', 'What you post'),
    docParagraph(
      'نوشته‌ها، عکس‌ها و ویدیوهایتان مال خودتان می‌ماند. فقط اجازه می‌دهید آن‌ها را نگه داریم، اندازه‌شان را تغییر بدهیم و نشانشان بدهیم، آن هم تا جایی که کار کیورا لازم دارد.',
      'Your texts, photos and videos stay yours. You only allow us to store, resize and show them, as far as running Kivora needs it.',
    ),
    docParagraph(
      'ما هرگز آن‌ها را نمی‌فروشیم. شما هم فقط چیزی را منتشر کنید که حق انتشارش را دارید.',
      'We never sell them. And please post only what you have the right to share.',
    ),

    docHeading('چه کارهایی مجاز نیست', 'What isn’t allowed'),
    docParagraph('«قواعد رفتار» می‌گوید چه چیزهایی در کیورا جا ندارد.', 'The Community Guidelines say what has no place on Kivora.'),
    docParagraph(
      'علاوه بر آن، نباید داده‌های کیورا را با ابزار خودکار جمع کنید، برنامه را مهندسی معکوس کنید، محدودیت‌هایش را دور بزنید یا جای کسی را پیدا کنید.',
      'Beyond that, you may not collect data from Kivora by automatic means, reverse-engineer the app, get around its limits or try to locate people.',
    ),

    docHeading('سکه، الماس و خریدها', 'Coins, gems and purchases'),
    docItem(
      'سکه، الماس، عضویت طلایی و هرچه با آن‌ها می‌گیرید فقط در کیورا کار می‌کند. پول نیست و به پول تبدیل نمی‌شود.',
      'Coins, gems, gold membership and what you get with them work only inside Kivora. They aren’t money and can’t be turned into money.',
    ),
    docItem('قیمت و مدت هر چیز را پیش از پرداخت می‌بینید.', 'You see the price, and how long a thing lasts, before you pay.'),
    docItem(
      'خریدها به حساب خودتان وابسته‌اند. نمی‌توانید آن‌ها را بفروشید یا به حساب دیگری ببرید.',
      'Purchases are tied to your account. You can’t sell them or move them to another one.',
    ),
    docItem(
      'اگر پول پرداخت شد و خرید به حسابتان نرسید، به پشتیبانی بنویسید تا آن را برسانیم یا پول را برگردانیم.',
      'If you paid and nothing arrived, write to support. We deliver it or return the money.',
    ),

    docHeading('چه چیزی را تضمین نمی‌کنیم', 'What we don’t guarantee'),
    docParagraph(
      'تلاش می‌کنیم کیورا همیشه در دسترس و بی‌ایراد باشد، اما نمی‌توانیم این را تضمین کنیم.',
      'We work to keep Kivora available and free of faults, but we can’t guarantee it.',
    ),
    docParagraph(
      'هویت آدم‌ها و درستی حرف‌هایشان را هم نمی‌توانیم تضمین کنیم.',
      'Nor can we vouch for who people are, or for what they tell you.',
    ),
    docWarning(
      'نشان «عکس تأییدشده» فقط یک معنی دارد: یک نفر از تیم کیورا عکس پروفایل را با سلفی مقایسه کرده است. این نشان دربارهٔ نام، رفتار یا نیت آن شخص چیزی نمی‌گوید.',
      'The “Verified photo” badge means one thing only: a person compared the profile photo with a selfie. It says nothing about a name, a character or intentions.',
    ),

    docHeading('مسئولیت', 'Liability'),
    docParagraph(
      'جبران زیانی که از کوتاهی ما باشد با ماست. مسئول آنچه کاربران، در کیورا یا بیرون از آن، می‌گویند و می‌کنند خودشان هستند.',
      'We answer for harm that is our own fault. For what people say and do, on Kivora or outside it, they answer themselves.',
    ),
    docNote(
      'هیچ جملهٔ این متن مسئولیتی را که قانون اجازهٔ سلبش را نمی‌دهد کنار نمی‌گذارد.',
      'Nothing here excludes a liability that the law doesn’t allow us to exclude.',
    ),

    docHeading('پایان قرارداد', 'Ending the agreement'),
    docParagraph(
      'هر وقت بخواهید می‌توانید حسابتان را از تنظیمات حذف کنید. همان لحظه پنهان می‌شود و، اگر حساب مهمان نباشد، تا ۷ روز می‌توانید برگردید. بعد از آن، سکه، الماس و باقی‌ماندهٔ عضویت طلایی هم با آن از بین می‌رود.',
      'You can delete your account from the settings at any time. It is hidden at once and, unless it is a guest account, you have 7 days to come back. After that, its coins, gems and remaining gold membership go with it.',
    ),
    docParagraph(
      `اگر قواعد را زیر پا بگذارید، ممکن است حسابتان را محدود کنیم یا ببندیم. دلیلش را می‌گوییم و می‌توانید اعتراض کنید. تنها استثنا سوءاستفاده یا بهره‌کشی جنسی از کودکان است. برای حذف حسابی که بسته شده است، به ${PRIVACY_MAIL} بنویسید.`,
      `If you break the rules, we may restrict or close your account. We tell you why, and you can appeal. The one exception is child sexual abuse or exploitation. To delete an account that was closed, write to ${PRIVACY_MAIL}.`,
    ),

    docHeading('تغییر این متن', 'Changes'),
    docParagraph('تغییرهای مهم را پیش از اجرا در برنامه خبر می‌دهیم.', 'We announce important changes in the app before they apply.'),
    docParagraph('نسخه و تاریخ هر سند بالای آن نوشته شده است.', 'Every document shows its version and date at the top.'),

    docHeading('قانون حاکم', 'Governing law'),
    docParagraph(
      'این قرارداد تابع قوانین ایران است. حقوقی که قانون به مصرف‌کننده می‌دهد و نمی‌توان از آن‌ها گذشت، سر جای خود می‌ماند.',
      'This agreement is governed by the law of Iran. Consumer rights that can’t be waived remain yours.',
    ),

    docHeading('تماس با ما', 'Contact'),
    docParagraph(
      `از «تنظیمات ← پشتیبانی» برایمان بنویسید یا به ${SUPPORT_MAIL} ایمیل بزنید. نشانی ${PRIVACY_MAIL} برای پرسش‌های حریم خصوصی است.`,
      `Write to us in Settings → Support or at ${SUPPORT_MAIL}. For questions about privacy, there is ${PRIVACY_MAIL}.`,
    ),
  ],
} satisfies LegalDoc
