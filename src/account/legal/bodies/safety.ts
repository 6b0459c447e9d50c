/*
 * Gathers practical advice on meeting in person and on spotting scams into a constant bilingual
 * document. The blocks follow the course of a meeting, from preparing for it to being there, then
 * turn to warning signs, the controls in the app and what to do after harm. Most of it is short
 * docItem lines, with the single docWarning kept for the rule about requests for money, so that it
 * stands apart from the softer signs below it. Everything is fixed text, with no address or other
 * imported value mixed into the strings.
 */
import { docHeading, docItem, docNote, docParagraph, docWarning } from '#/core/text/docBlocks'
import type { LegalDoc } from '../legalDocs'

/**
 * In each call the Persian text comes first and the English second; "satisfies LegalDoc" checks
 * the shape of the object, not that both say the same. Numbers need two edits, because the Persian
 * strings use Persian digits: a search for 110 finds the English police number but not ۱۱۰. The
 * English scam signs start with a verb and no subject, so they read on from their heading. The
 * last steps are ordered: report first, then block. Hiding the city is said to hide the distance
 * too, and deletion to hide the account at once, as the privacy and retention documents also tell
 * users.
 */
export default {
  summary: {
    fa: 'بیشتر آشنایی‌ها خوب پیش می‌روند. با چند عادت ساده، قرار حضوری امن می‌ماند و کلاهبردار زود شناخته می‌شود.',
    en: 'Most meetings go well. A few simple habits keep the first one safe and help you to spot a scammer early.',
  },
  blocks: [
    docHeading('پیش از قرار', 'Before you meet'),
    docItem(
      'عجله نکنید. اول در کیورا آن‌قدر حرف بزنید که طرف را بشناسید.',
      'Take your time. Talk on Kivora until you have a sense of the person.',
    ),
    docItem('جایی عمومی و پررفت‌وآمد قرار بگذارید.', 'Meet in a busy public place.'),
    docItem('به یک دوست بگویید با چه کسی، کجا و کی قرار دارید.', 'Tell a friend who you are meeting, where and when.'),
    docItem('رفت و برگشتتان دست خودتان باشد.', 'Arrange your own way there and back.'),
    docItem('نشانی خانه و محل کارتان را نگویید.', 'Don’t give away where you live or work.'),
    docItem('گوشی‌تان شارژ داشته باشد.', 'Leave home with a charged phone.'),

    docHeading('سر قرار', 'While you are there'),
    docItem('بار اول به خانه یا جای خلوت نروید.', 'The first time, don’t go on to a private place.'),
    docItem('وسایل و نوشیدنی‌تان جلوی چشمتان باشد.', 'Keep your things and your drink in sight.'),
    docItem('اگر حس خوبی ندارید، بروید. لازم نیست توضیح بدهید.', 'If something feels wrong, leave. You owe no explanation.'),

    docHeading('کلاهبرداری چه شکلی است', 'What a scam looks like'),
    docWarning(
      'هر درخواست پول در کیورا کلاهبرداری است، داستانش هرچه باشد.',
      'Any request for money on Kivora is a scam, whatever the story.',
    ),
    docItem('خیلی زود از عشق و ازدواج حرف می‌زند.', 'Talks of love or marriage very soon.'),
    docItem('اصرار دارد گفتگو را به برنامهٔ دیگری ببرد.', 'Insists on moving the chat to another app.'),
    docItem('همیشه بهانه‌ای دارد که همدیگر را نبینید.', 'Always has a reason not to meet.'),
    docItem('ناگهان گرفتار می‌شود: بیماری، تصادف، پول بلیت.', 'Is suddenly in trouble: an illness, an accident, a ticket to pay.'),
    docItem('از سود تضمینی در ارز دیجیتال یا بورس می‌گوید.', 'Knows of a guaranteed profit in crypto or shares.'),
    docItem('لینک می‌فرستد، یا کد و مشخصات کارت می‌خواهد.', 'Sends a link, or asks for a code or card details.'),
    docParagraph(
      'کد ورودتان را به هیچ‌کس ندهید. تیم کیورا هم هرگز آن را نمی‌خواهد.',
      'Never share your sign-in code. The Kivora team never asks for it either.',
    ),

    docHeading('همیشه در دست شماست', 'What you can always do'),
    docItem('**مسدود کردن:** آن شخص دیگر نمی‌تواند به شما پیام بدهد.', '**Block:** that person can no longer write to you.'),
    docItem('**گزارش:** یک نفر از تیم کیورا آن را بررسی می‌کند.', '**Report:** someone on our team looks into it.'),
    docItem(
      '**پنهان کردن شهر:** «نمایش شهر» را در «تنظیمات ← حریم خصوصی» خاموش کنید تا نه شهرتان دیده شود و نه فاصله‌تان.',
      '**Hide your city:** turn off “Show my city” in Settings → Privacy, and neither your city nor your distance shows.',
    ),
    docItem('**حذف حساب:** همان لحظه از دید همه پنهان می‌شوید.', '**Delete your account:** you are hidden from everyone at once.'),

    docHeading('اگر اتفاقی افتاد', 'If something goes wrong'),
    docParagraph(
      'اگر در خطرید، اول با پلیس تماس بگیرید. شماره‌اش در ایران ۱۱۰ است.',
      'If you are in danger, call the police first. In Iran the number is 110.',
    ),
    docItem('پیام‌ها را پاک نکنید و از آن‌ها اسکرین‌شات بگیرید.', 'Don’t delete the messages, and take screenshots.'),
    docItem('آن شخص را در کیورا گزارش و بعد مسدود کنید.', 'Report the person on Kivora, then block them.'),
    docItem('اگر پول داده‌اید، زود به بانک خبر بدهید و دیگر چیزی نپردازید.', 'If you have paid, tell your bank quickly, and pay no more.'),
    docNote(
      'گزارش شما محرمانه است. به طرف مقابل نمی‌گوییم چه کسی گزارش داده است.',
      'Your report is confidential. We don’t tell the other person who sent it.',
    ),
  ],
} satisfies LegalDoc
