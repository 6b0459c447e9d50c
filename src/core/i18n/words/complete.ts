/*
 * Feeds a profile checklist in Persian and English. Each step has a name, a line on what it is for
 * and a `.go` text that invites the user to do it, while the `complete.sub` texts sum up the whole
 * list. Some labels come from the shared phrases, so rewording one there, such as CITY, also
 * changes the edit history.
 */
import { BACK, BIRTHDAY_SEEN, CITY, IN_REVIEW, INTERESTS, NAME, PHOTO_VERIFICATION } from '../phrases'
import type { Words } from '../words'

/**
 * `complete.sub` counts the steps left, `complete.sub.pending` is for selfies under review, and
 * `complete.sub.done` claims both a full profile and a visible red tick, so it must not be shown
 * when only one is true. The selfie step depends on the photo: without one,
 * `complete.selfie.needsPhoto` tells what to do first. In `complete.interests.sub`, {n} is the
 * minimum, so that limit isn't fixed in the text.
 */
export const complete = {
  'complete.title': { fa: 'تکمیل پروفایل', en: 'Complete your profile' },
  'complete.sub': {
    fa: '{n} قدم مانده. تیک قرمز به دیگران می‌گوید که عکستان واقعی است.',
    en: '{n} left. The red tick tells people your photo is real.',
  },
  'complete.sub.pending': {
    fa: 'سلفی‌هایتان در حال بررسی است. معمولاً چند ساعت طول می‌کشد.',
    en: 'Your selfies are being reviewed. It usually takes a few hours.',
  },
  'complete.sub.done': {
    fa: 'پروفایلتان کامل است و تیک قرمز کنار نامتان دیده می‌شود.',
    en: 'Your profile is complete and the red tick shows next to your name.',
  },
  'complete.done': { fa: 'انجام شد', en: 'Done' },
  'complete.pending': IN_REVIEW,
  'complete.back': BACK,

  'complete.name': NAME,
  'complete.name.sub': { fa: 'نامی که روی کارتتان دیده می‌شود', en: 'The name shown on your card' },
  'complete.name.go': { fa: 'نوشتن نام', en: 'Add a name' },
  'complete.basics': { fa: 'سن و جنسیت', en: 'Age and gender' },
  'complete.basics.sub': BIRTHDAY_SEEN,
  'complete.basics.go': { fa: 'انتخاب تاریخ تولد', en: 'Add your birthday' },
  'complete.photo': { fa: 'عکس شما', en: 'Your photo' },
  'complete.photo.sub': { fa: 'اولین چیزی که دیگران می‌بینند', en: 'The first thing people see' },
  'complete.photo.go': { fa: 'افزودن عکس', en: 'Add a photo' },
  'complete.bio': { fa: 'معرفی کوتاه', en: 'Short intro' },
  'complete.bio.sub': { fa: 'یک خط دربارهٔ خودتان', en: 'One line about you' },
  'complete.bio.go': { fa: 'نوشتن معرفی', en: 'Write an intro' },
  'complete.interests': INTERESTS,
  'complete.interests.sub': { fa: 'دست‌کم {n} تا، برای پیشنهاد آدم‌های هم‌سلیقه', en: 'At least {n}, to suggest people like you' },
  'complete.interests.go': { fa: 'انتخاب علاقه‌ها', en: 'Choose interests' },
  'complete.city': CITY,
  'complete.city.sub': { fa: 'جایی که در اطراف دیده می‌شوید', en: 'Where you appear in Around' },
  'complete.city.go': { fa: 'انتخاب شهر', en: 'Choose a city' },
  'complete.selfie': PHOTO_VERIFICATION,
  'complete.selfie.sub': { fa: 'سه سلفی کوتاه، برای تیک قرمز کنار نامتان', en: 'Three quick selfies, for the red tick next to your name' },
  'complete.selfie.needsPhoto': { fa: 'اول یک عکس بگذارید', en: 'Add a photo first' },
  'complete.selfie.go': { fa: 'گرفتن سلفی', en: 'Take the selfies' },
} satisfies Words<'complete'>
