/* Phrases that several areas share because they mean the same thing. An area where the meaning differs needs its own text. */

export const TRY_AGAIN = { fa: 'تلاش دوباره', en: 'Try again' }
export const LOOK_AGAIN = { fa: 'جستجوی دوباره', en: 'Look again' }
export const CANCEL = { fa: 'انصراف', en: 'Cancel' }
export const CLOSE = { fa: 'بستن', en: 'Close' }
export const BACK = { fa: 'بازگشت', en: 'Back' }
export const LATER = { fa: 'بعداً', en: 'Later' }
export const CONTINUE = { fa: 'ادامه', en: 'Continue' }
export const DONE = { fa: 'تمام', en: 'Done' }
export const ALL = { fa: 'همه', en: 'All' }
export const SEE_ALL = { fa: 'دیدن همه', en: 'See all' }
export const MORE = { fa: 'بیشتر', en: 'More' }
export const EDIT = { fa: 'ویرایش', en: 'Edit' }
export const DELETE = { fa: 'حذف', en: 'Delete' }
export const REPLY = { fa: 'پاسخ', en: 'Reply' }
export const SEND = { fa: 'ارسال', en: 'Send' }
export const SENDING = { fa: 'در حال ارسال…', en: 'Sending…' }
export const SEND_AGAIN = { fa: 'ارسال دوباره', en: 'Send again' }
export const NOT_SENT = { fa: 'ارسال نشد', en: 'Not sent' }
export const COPIED = { fa: 'کپی شد', en: 'Copied' }
export const ACCEPT = { fa: 'پذیرفتن', en: 'Accept' }
export const BLOCK = { fa: 'مسدود کردن', en: 'Block' }
export const VIEW_PROFILE = { fa: 'دیدن پروفایل', en: 'View profile' }
/**
 * Promises a single payment, so use it only where the second attempt repeats the same operation,
 * for example with the same idempotency key.
 */
export const UNSURE_PAID = {
  fa: 'جوابی نرسید. دوباره بزنید؛ فقط یک بار پول می‌دهید.',
  en: 'No answer came. Try again: you only pay once.',
}
/**
 * The apostrophe must be the curly one, as the dictionary test rejects straight ones in English.
 */
export const NO_CONNECTION = { fa: 'اتصال برقرار نشد', en: 'Couldn’t connect' }
export const YOU = { fa: 'شما', en: 'You' }
export const PLAY_AGAIN = { fa: 'بازی دوباره', en: 'Play again' }
export const YOU_WON = { fa: 'بردید', en: 'You won' }
/**
 * Persian has a different verb form here than in `YOU_WON`, so neither text can be built from the
 * other.
 */
export const THEY_WON = { fa: '{name} برد', en: '{name} won' }
export const YOU_LOST = { fa: 'باختید', en: 'You lost' }

/**
 * English gives a singular and a plural after the name, as in 1 coin and 3 coins. Persian keeps
 * the noun unchanged after a number, so a plain `{n}` is enough. Both must use the same name.
 */
export const COINS = { fa: '{n} سکه', en: '{n|coin|coins}' }
export const GEMS = { fa: '{n} الماس', en: '{n|gem|gems}' }
export const GOLD_DAYS = { fa: '{n} روز طلایی', en: '{n|day|days} of Gold' }
/**
 * The number follows the noun as a label, so no plural is needed.
 */
export const LEVEL = { fa: 'سطح {n}', en: 'Level {n}' }
export const POSTS = { fa: '{n} پست', en: '{n|post|posts}' }
export const PHOTO_N = { fa: 'عکس {n}', en: 'Photo {n}' }
