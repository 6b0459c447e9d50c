/*
 * Lays out the guide to reporting and appeals as constant bilingual data, in the order in which a
 * user meets the process: where to report, which reason to pick, what a reviewer does, how long it
 * takes, then blocking, appeals and false reports. The sections lean on one another, since the
 * chosen reason decides the waiting time given further down. The child safety address comes from
 * the shared constants and is put into the Persian and the English note alike. Those two strings
 * are template literals for that reason; in ordinary quotes the placeholder would be shown as it
 * is written.
 */
import { CHILD_SAFETY_MAIL } from '#/core/build/addresses'
import { docHeading, docItem, docNote, docParagraph } from '#/core/text/docBlocks'
import type { LegalDoc } from '../legalDocs'

/**
 * The reasons and the waiting times are separate lists that must be kept in step. Harassment,
 * sexual content and scams are named in the 24-hour tier, while spam or impersonation is named in
 * no faster tier and so falls under "everything else", up to 72 hours. A new reason therefore
 * lands in the slowest tier unless it is added to a faster one. The note quotes the last reason,
 * "Something else", by its label, so both change together. Appeals split by outcome: a restricted
 * account uses Settings, a closed one uses the screen that announces it, and child sexual abuse
 * cases have none.
 */
export default {
  summary: {
    fa: 'هر گزارش را یک نفر می‌خواند و موارد فوری جلوترند. به کسی نمی‌گوییم که چه کسی گزارشش کرده است. به تصمیم دربارهٔ حساب خودتان هم می‌توانید اعتراض کنید.',
    en: 'A person reads every report, urgent ones first. We don’t tell anyone who reported them. And you can appeal a decision about your own account.',
  },
  blocks: [
    docHeading('کجا گزارش کنید', 'Where to report'),
    docParagraph(
      'منوی ⋯ را در پروفایل، گفتگو یا پست باز کنید و گزارش را بزنید.',
      'Open the ⋯ menu of a profile, a chat or a post and choose to report it.',
    ),
    docParagraph('برای هر چیز دیگر از «تنظیمات ← پشتیبانی» بنویسید.', 'For anything else, write to us in Settings → Support.'),

    docHeading('چه چیزهایی را گزارش کنید', 'What to report'),
    docItem('آزار', 'Harassment'),
    docItem('جعل هویت', 'Impersonation'),
    docItem('کلاهبرداری یا درخواست پول', 'A scam or a request for money'),
    docItem('تهدید یا خشونت', 'Threats or violence'),
    docItem('محتوای جنسی', 'Sexual content'),
    docItem('حساب فردی زیر ۱۸ سال', 'An account of someone under 18'),
    docItem('سوءاستفاده یا بهره‌کشی جنسی از کودکان', 'Child sexual abuse or exploitation'),
    docItem('نفرت‌پراکنی', 'Hate'),
    docItem('هرزنامه', 'Spam'),
    docItem('خطر آسیب به خود', 'Risk of self-harm'),
    docItem('انتشار اطلاعات خصوصی', 'Publishing private information'),
    docItem('چیز دیگر', 'Something else'),
    docNote(
      `نزدیک‌ترین گزینه را انتخاب کنید، چون نوبت بررسی به آن بستگی دارد. اگر هیچ‌کدام مناسب نبود، «چیز دیگر» را بزنید و بنویسید چه شده است. اگر پای کودکی در میان است، همین کار را بکنید و به ${CHILD_SAFETY_MAIL} هم بنویسید که صف جدایی دارد.`,
      `Choose what comes closest, because it decides how soon we look. If nothing fits, choose “Something else” and write what happened. If a child is involved, do the same, and also write to ${CHILD_SAFETY_MAIL}, which has its own queue.`,
    ),

    docHeading('بعد از گزارش چه می‌شود', 'What happens next'),
    docItem('گزارش، همراه با آنچه گزارش شده، به بررسی‌کننده می‌رسد.', 'A reviewer gets your report, together with what you reported.'),
    docItem('او آن را با «قواعد رفتار» می‌سنجد.', 'They check it against the Community Guidelines.'),
    docItem(
      'اگر قاعده‌ای زیر پا گذاشته شده باشد، محتوا حذف یا حساب محدود یا بسته می‌شود.',
      'If a rule was broken, the content is removed, or the account is restricted or closed.',
    ),
    docItem('نام شما پیش ما می‌ماند.', 'Your name stays with us.'),

    docHeading('چقدر طول می‌کشد', 'How long it takes'),
    docItem('**فوری:** ایمنی کودکان، تهدید جدی و خطر جانی.', '**At once:** child safety, credible threats and danger to life.'),
    docItem('**کمتر از ۲۴ ساعت:** آزار، محتوای جنسی و کلاهبرداری.', '**Under 24 hours:** harassment, sexual content and scams.'),
    docItem('**تا ۷۲ ساعت:** بقیهٔ موارد.', '**Up to 72 hours:** everything else.'),

    docHeading('مسدود کردن', 'Blocking'),
    docParagraph(
      'مسدود کردن منتظر بررسی نمی‌ماند و همان لحظه اثر می‌کند. می‌توانید هم گزارش کنید و هم مسدود.',
      'Blocking doesn’t wait for a review; it works at once. You can both report and block.',
    ),

    docHeading('تصمیم دربارهٔ حساب خودتان', 'Decisions about your own account'),
    docParagraph(
      'اگر حسابتان را محدود کنیم، دلیلش را می‌بینید و می‌توانید از «تنظیمات ← حریم خصوصی ← وضعیت حساب» اعتراض کنید. حداکثر تا ۷ روز جواب می‌دهیم.',
      'If we restrict your account, you see the reason and can appeal in Settings → Privacy → Account status. We answer within 7 days.',
    ),
    docParagraph(
      'اگر حسابتان بسته شده باشد، در همان صفحه‌ای که خبرش را می‌دهد می‌توانید اعتراض بنویسید.',
      'If your account is closed, you can write your appeal on the very screen that tells you so.',
    ),
    docNote(
      'برای سوءاستفاده یا بهره‌کشی جنسی از کودکان اعتراضی پذیرفته نمی‌شود.',
      'There is no appeal in cases of child sexual abuse or exploitation.',
    ),

    docHeading('گزارش دروغ', 'False reports'),
    docParagraph(
      'اشتباه در گزارش اشکالی ندارد. اما گزارش دروغ برای آزار کسی، خودش تخلف است.',
      'An honest mistake is fine. A false report that is meant to harm someone breaks the rules itself.',
    ),
  ],
} satisfies LegalDoc
