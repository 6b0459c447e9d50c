/*
 * Explains the badges for a verified photo, a verified account, the Kivora team and helpful
 * members. For each one the .body text says what the badge means and the .how text says how it is
 * obtained.
 */
import type { Words } from '../words'

/**
 * Only the photo and account badges have a .cta, because the other two can't be requested and
 * their .how texts say so. The photo text promises three selfies and an answer within a few hours,
 * so it has to follow the actual procedure. It also vouches for the profile photo alone, while the
 * account text vouches for identity; keep that difference when rewording.
 */
export const seal = {
  'seal.photo': { fa: 'عکس تأییدشده', en: 'Verified photo' },
  'seal.photo.body': {
    fa: 'تیم کیورا عکس پروفایل این کاربر را بررسی و تأیید کرده است.',
    en: 'The Kivora team has checked and verified this person’s profile photo.',
  },
  'seal.photo.how': {
    fa: 'سه سلفی کوتاه می‌فرستید و ما آن‌ها را با عکس پروفایلتان مقایسه می‌کنیم. معمولاً چند ساعت طول می‌کشد.',
    en: 'You send three quick selfies, and we compare them with your profile photo. It usually takes a few hours.',
  },
  'seal.photo.cta': { fa: 'درخواست تأیید عکس', en: 'Verify my photo' },
  'seal.account': { fa: 'حساب تأییدشده', en: 'Verified account' },
  'seal.account.body': { fa: 'هویت صاحب این حساب تأیید شده است.', en: 'This person’s identity is verified.' },
  'seal.account.how': {
    fa: 'ویژهٔ افراد شناخته‌شده. پس از ثبت درخواست، تیم کیورا بررسی می‌کند.',
    en: 'For well-known people. Send a request and the Kivora team will look into it.',
  },
  'seal.account.cta': { fa: 'ثبت درخواست', en: 'Send a request' },
  'seal.admin': { fa: 'تیم کیورا', en: 'Kivora team' },
  'seal.admin.body': {
    fa: 'این نشان مخصوص حساب‌های رسمی تیم کیورا است.',
    en: 'Only official accounts of the Kivora team wear this badge.',
  },
  'seal.admin.how': { fa: 'این نشان قابل خرید یا درخواست نیست.', en: 'It can’t be bought or requested.' },
  'seal.good': { fa: 'کاربر مفید کیورا', en: 'Kivora helper' },
  'seal.good.body': {
    fa: 'به کسانی داده می‌شود که مدت‌هاست اینجا هستند، حساب تمیزی دارند و برای بقیه مفید بوده‌اند.',
    en: 'For people who have been here a long time, keep a clean record and help others.',
  },
  'seal.good.how': {
    fa: 'خریدنی نیست و درخواست هم ندارد. تیم کیورا خودش می‌بیند و می‌دهد.',
    en: 'It can’t be bought or requested. The Kivora team notices, and gives it.',
  },
} satisfies Words<'seal'>
