/*
 * Gives the Persian and English wording for a page where people can support the makers of the app.
 * It has three parts: giving gems in one of three sizes, free ways to help such as inviting,
 * rating and sharing, and a proposal form for businesses. The gem part runs from the balance
 * through a confirmation to a thank-you or a notice that there aren't enough gems. The proposal
 * form ends in the support requests, where its answer arrives.
 */
import { KIVORA } from '../phrases'
import type { Words } from '../words'

/**
 * The confirmation has to stay truthful, because it is what the user agrees to: the gems are gone
 * for good and nothing is unlocked in return. If a gift ever brings a perk, both confirm texts
 * must change. In English the verb sits inside the placeholder, since it has to agree with the
 * number: 1 picks “gem leaves”, 50 picks “gems leave”. Two rating messages differ in cause: web is
 * for a copy that didn't come from a store, so it suggests telling a friend, while failed is for a
 * store that didn't open and asks for another try. The share text ends in a colon because the link
 * is meant to follow it.
 */
export const sponsor = {
  'sponsor.head': { fa: 'کیورا را چند نفر می‌سازند', en: 'A few people make Kivora' },
  'sponsor.body': {
    fa: 'اگر اینجا حالتان خوب است، می‌توانید هوای ما را داشته باشید. راه رایگان هم کم نیست.',
    en: 'If you like it here, you can help us keep going. There are plenty of free ways, too.',
  },

  'sponsor.tip': { fa: 'مهمان کردن سازنده‌ها', en: 'Treat the makers' },
  'sponsor.tip.have': { fa: 'موجودی شما: {n} الماس', en: 'You have {n|gem|gems}' },
  'sponsor.tier.small': { fa: 'یک چای', en: 'A cup of tea' },
  'sponsor.tier.mid': { fa: 'یک ناهار', en: 'A lunch' },
  'sponsor.tier.big': { fa: 'یک شب کار', en: 'A night’s work' },
  'sponsor.confirm': {
    fa: '{n} الماس از موجودی‌تان کم می‌شود و برنمی‌گردد. این حمایت است، نه خرید.',
    en: '{n|gem leaves|gems leave} your balance for good. It’s support, not a purchase.',
  },
  'sponsor.confirm.note': { fa: 'در عوض چیزی باز نمی‌شود؛ فقط دل ما گرم می‌شود.', en: 'It unlocks nothing. It just warms our hearts.' },
  'sponsor.confirm.do': { fa: 'تقدیم می‌کنم', en: 'Give it' },
  'sponsor.short': { fa: 'الماستان کافی نیست', en: 'You don’t have enough gems' },
  'sponsor.thanks': { fa: 'ممنون! دلمان را گرم کردید', en: 'Thank you! That means a lot' },
  'sponsor.log': { fa: 'حمایت از کیورا با {n} الماس', en: 'Supported Kivora with {n|gem|gems}' },

  'sponsor.free': { fa: 'بدون هزینه', en: 'For free' },
  'sponsor.invite': { fa: 'دعوت دوستان', en: 'Invite friends' },
  'sponsor.invite.hint': { fa: 'آن‌ها را هم به کیورا بیاورید', en: 'Bring them along to Kivora' },
  'sponsor.rate': { fa: 'امتیاز دادن', en: 'Rate the app' },
  'sponsor.rate.hint': { fa: 'یک نظر خوب، دیگران را هم می‌آورد', en: 'A kind word brings others along' },
  'sponsor.rate.web': {
    fa: 'این نسخه از فروشگاه نصب نشده است. به‌جایش کیورا را به یک دوست معرفی کنید.',
    en: 'This app didn’t come from a store. Tell a friend about it instead.',
  },
  'sponsor.rate.failed': { fa: 'فروشگاه باز نشد. دوباره امتحان کنید.', en: 'The store didn’t open. Try again.' },
  'sponsor.share': { fa: 'معرفی کیورا', en: 'Share Kivora' },
  'sponsor.share.hint': { fa: 'لینکش را برای یک نفر بفرستید', en: 'Send someone the link' },
  'sponsor.share.title': KIVORA,
  'sponsor.share.text': { fa: 'با آدم‌های اطرافت آشنا شو، گپ بزن و بازی کن:', en: 'Meet the people around you, talk and play:' },

  'sponsor.business': { fa: 'برای کسب‌وکارها', en: 'For businesses' },
  'sponsor.pitch': { fa: 'پیشنهاد همکاری', en: 'Work with us' },
  'sponsor.pitch.hint': { fa: 'تبلیغ، حمایت یا یک ایدهٔ مشترک', en: 'Advertising, sponsoring, or an idea to share' },
  'sponsor.pitch.brand': { fa: 'نام برند یا شرکت', en: 'Brand or company' },
  'sponsor.pitch.phone': { fa: 'شمارهٔ تماس', en: 'Phone number' },
  'sponsor.pitch.phone.bad': { fa: 'این شماره درست نیست. دوباره نگاهش کنید.', en: 'That number doesn’t look right. Check it again.' },
  'sponsor.pitch.body': { fa: 'چه پیشنهادی دارید؟', en: 'What do you have in mind?' },
  'sponsor.pitch.send': { fa: 'ارسال پیشنهاد', en: 'Send proposal' },
  'sponsor.pitch.note': {
    fa: 'پیشنهادتان یک درخواست پشتیبانی می‌شود و جوابش را همان‌جا می‌گیرید.',
    en: 'Your proposal becomes a support request, and the answer arrives there.',
  },
} satisfies Words<'sponsor'>
