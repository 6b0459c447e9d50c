/*
 * Words what people can do with their own post: edit, archive, close comments and delete, along
 * with the review and unavailable states. Archiving can be undone and keeps likes and comments,
 * while deletion is described as final, so the two must not share wording.
 */
import { DELETE, TRY_AGAIN } from '../phrases'
import type { Words } from '../words'

/**
 * In the two .promoted texts {n} is a length of time already put into words, not a count. The
 * English delete one begins "So will the remaining…", so it makes sense only straight after the
 * delete body, "This post will be gone for good." The failure texts say that the outcome is
 * uncertain, because a request can succeed even when its answer is lost.
 */
export const post = {
  'post.pending': { fa: 'در بررسی', en: 'In review' },
  'post.mine.title': { fa: 'این پست', en: 'This post' },
  'post.mine.edit': { fa: 'ویرایش پست', en: 'Edit post' },
  'post.mine.edit.later': { fa: 'بعد از انتشار', en: 'Once it’s published' },
  'post.mine.edit.sub': { fa: 'متن، عکس‌ها، افراد و نظرسنجی', en: 'Text, photos, people and poll' },
  'post.mine.archive': { fa: 'بردن به بایگانی', en: 'Archive' },
  'post.mine.archive.sub': {
    fa: 'از کاوش و پروفایل برداشته می‌شود. عدد لایک و نظر می‌ماند.',
    en: 'It leaves Explore and your profile. Likes and comments stay.',
  },
  'post.mine.unarchive': { fa: 'برگرداندن از بایگانی', en: 'Bring back from archive' },
  'post.mine.unarchive.sub': { fa: 'دوباره روی پروفایل می‌نشیند.', en: 'It returns to your profile.' },
  'post.mine.archived': { fa: 'بایگانی', en: 'Archived' },
  'post.mine.comments.off': { fa: 'بستن نظرها', en: 'Close comments' },
  'post.mine.comments.on': { fa: 'باز کردن نظرها', en: 'Open comments' },
  'post.mine.comments.sub': { fa: 'نظرهای نوشته‌شده پاک نمی‌شوند.', en: 'The ones already written stay.' },
  'post.mine.archive.promoted': {
    fa: 'زمان ارتقا در بایگانی هم می‌گذرد: {n} باقی مانده.',
    en: 'The time of its promotion keeps running: {n} left.',
  },
  'post.mine.delete.promoted': {
    fa: '{n} از زمان ارتقای آن هم از دست می‌رود.',
    en: 'So will the remaining {n} of its promotion.',
  },
  'post.mine.delete': { fa: 'حذف پست', en: 'Delete post' },
  'post.gone': { fa: 'این پست دیگر در دسترس نیست', en: 'This post is no longer available' },
  'post.mine.delete.body': { fa: 'این پست حذف می‌شود و بازگشتی ندارد.', en: 'This post will be gone for good.' },
  'post.mine.delete.yes': DELETE,
  'post.mine.change.failed': { fa: 'شاید انجام نشده باشد. دوباره امتحان کنید.', en: 'That may not have gone through. Try again.' },
  'post.mine.delete.failed': {
    fa: 'مطمئن نیستیم که پست حذف شده باشد. دوباره امتحان کنید.',
    en: 'We can’t tell whether the post was deleted. Try again.',
  },
  'post.mine.delete.retry': TRY_AGAIN,
} satisfies Words<'post'>
