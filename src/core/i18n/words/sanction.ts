/*
 * Words the restrictions placed on an account: what is switched off, why, until when, and how an
 * appeal stands. A full message is put together from parts, with a scope label filling {feature}
 * in a title and a reason label filling {reason}. Being kept out of Around also has its own short
 * strip, which needs no scope label. Every timed sentence has a partner without {until} for
 * restrictions that have no end.
 */
import { INSULTS_OR_HARASSMENT } from '../phrases'
import type { Words } from '../words'

/**
 * Scope labels must read well before "is off for you": the comment scope gives "Commenting is off
 * for you until {until}", and without an end date just "Commenting is off for you". A label that
 * is a full sentence or a plural would break both titles. The reason template brings its own full
 * stop, so fraud reads "Reason: Fraud." and the labels carry no punctuation. The .other entries
 * are general enough to stand in where nothing more exact fits. An appeal is open first, then
 * either upheld or rejected.
 */
export const sanction = {
  // Each is a label, and also the subject of the two titles below.
  'sanction.scope.post': { fa: 'انتشار پست', en: 'Publishing posts' },
  'sanction.scope.comment': { fa: 'نوشتن نظر', en: 'Commenting' },
  'sanction.scope.message_new': { fa: 'شروع گفتگوی تازه', en: 'Starting new chats' },
  'sanction.scope.message': { fa: 'ارسال پیام', en: 'Sending messages' },
  'sanction.scope.media': { fa: 'ارسال عکس و ویدیو', en: 'Sending photos and videos' },
  'sanction.scope.around': { fa: 'دیده شدن در اطراف', en: 'Being seen in Around' },
  'sanction.scope.explore': { fa: 'نمایش پست‌هایتان در کاوش', en: 'Showing your posts in Explore' },
  'sanction.scope.game': { fa: 'بازی کردن', en: 'Playing games' },
  'sanction.scope.profile_edit': { fa: 'ویرایش پروفایل', en: 'Editing your profile' },
  'sanction.scope.name': { fa: 'تغییر نام', en: 'Changing your name' },
  'sanction.scope.bio': { fa: 'نوشتن معرفی', en: 'Writing an intro' },
  'sanction.scope.gift': { fa: 'ارسال هدیه', en: 'Sending gifts' },
  'sanction.scope.support': { fa: 'نوشتن به پشتیبانی', en: 'Writing to support' },
  'sanction.scope.ranked': { fa: 'بازی در رتبه‌بندی', en: 'Playing ranked games' },
  'sanction.scope.other': { fa: 'یکی از بخش‌های کیورا', en: 'A part of Kivora' },
  'sanction.scope.all': { fa: 'استفاده از کیورا', en: 'Using Kivora' },

  'sanction.reason.harass': INSULTS_OR_HARASSMENT,
  'sanction.reason.nudity': { fa: 'محتوای برهنه یا جنسی', en: 'Nude or sexual content' },
  'sanction.reason.spam': { fa: 'هرزنامه یا تبلیغ', en: 'Spam or advertising' },
  'sanction.reason.scam': { fa: 'کلاهبرداری', en: 'Fraud' },
  'sanction.reason.fake': { fa: 'هویت جعلی', en: 'Fake identity' },
  'sanction.reason.underage': { fa: 'سن کمتر از حد مجاز', en: 'Below the minimum age' },
  'sanction.reason.words': { fa: 'کلمات نامناسب', en: 'Improper words' },
  'sanction.reason.threat': { fa: 'تهدید', en: 'Threats' },
  'sanction.reason.child': { fa: 'نقض ایمنی کودکان', en: 'Child safety violation' },
  'sanction.reason.other': { fa: 'رعایت نکردن قوانین کیورا', en: 'Breaking Kivora’s rules' },
  'sanction.reason.politics': { fa: 'محتوای سیاسی', en: 'Political content' },

  'sanction.title.until': { fa: '{feature} تا {until} برایتان بسته است', en: '{feature} is off for you until {until}' },
  'sanction.title.forever': { fa: '{feature} برایتان بسته است', en: '{feature} is off for you' },
  'sanction.reason': { fa: 'دلیل: {reason}.', en: 'Reason: {reason}.' },
  'sanction.appeal': { fa: 'اعتراض به این تصمیم', en: 'Appeal this decision' },
  'sanction.ok': { fa: 'متوجه شدم', en: 'Got it' },
  'sanction.appeal.open': { fa: 'اعتراض شما رسید. در حال بررسی است.', en: 'We have your appeal and are looking into it.' },
  'sanction.appeal.upheld': { fa: 'اعتراض شما پذیرفته شد.', en: 'Your appeal was accepted.' },
  'sanction.appeal.rejected': { fa: 'اعتراض شما بررسی شد و پذیرفته نشد.', en: 'Your appeal was reviewed and not accepted.' },

  'sanction.around.strip': { fa: 'تا {until} در اطراف دیده نمی‌شوید', en: 'You aren’t shown in Around until {until}' },
  'sanction.around.strip.forever': { fa: 'در اطراف دیده نمی‌شوید', en: 'You aren’t shown in Around' },
} satisfies Words<'sanction'>
