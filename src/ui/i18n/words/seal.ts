import type { Words } from '../words'

export const seal = {
  'seal.photo': { fa: 'عکس تأیید شده', en: 'Verified photo' },
  'seal.photo.body': {
    fa: 'عکس پروفایل این کاربر توسط تیم کیورا بررسی و تأیید شده است.',
    en: 'The Kivora team has checked and verified this person’s profile photo.',
  },
  'seal.photo.how': {
    fa: 'یک سلفی ارسال می‌کنید و با عکس پروفایل مقایسه می‌شود. بررسی چند ساعت طول می‌کشد.',
    en: 'You send a selfie and we compare it with your profile photo. The check takes a few hours.',
  },
  'seal.photo.cta': { fa: 'درخواست تأیید عکس', en: 'Verify my photo' },
  'seal.account': { fa: 'حساب تأیید شده', en: 'Verified account' },
  'seal.account.body': { fa: 'هویت صاحب این حساب تأیید شده است.', en: 'We know who this account belongs to.' },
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
