/*
 * Supplies the Persian and English texts for editing an existing post, from its caption and
 * picture frames to its poll, comments and edit history. They follow an edit through its course:
 * changes are counted, warnings tell what a change will cost, and after saving, a message tells
 * how much of it was kept. A separate group labels the entries of the edit history by the kind of
 * thing that changed.
 */
import { ARCHIVE, CITY, COMMENTS, PEOPLE, POLL, TRY_AGAIN } from '../phrases'
import type { Words } from '../words'

/**
 * The save results aren't interchangeable: `edit.failed` says the post is as before, `edit.unsure`
 * that the changes may already be in, `edit.partly` that only some are. `edit.poll.locked` shows
 * both plural forms. The English `{n|person has|people have}` brings the number, so 1 reads “1
 * person has voted” and 3 reads “3 people have voted”; in Persian {n} stands apart and `{n?…|…}`
 * only picks the verb. {n} in `edit.explore.promoted` must arrive with its unit of time, as
 * neither language adds one.
 */
export const edit = {
  'edit.title': { fa: 'ویرایش پست', en: 'Edit post' },
  'edit.save': { fa: 'ثبت ویرایش', en: 'Save changes' },
  'edit.nothing': { fa: 'هنوز چیزی عوض نشده', en: 'Nothing changed yet' },
  'edit.caption.hint': { fa: 'چیزی بنویسید…', en: 'Say something…' },
  'edit.preview': { fa: 'پیش‌نمایش پست شما', en: 'Preview of your post' },
  'edit.changes': { fa: '{n} تغییر', en: '{n|change|changes}' },
  'edit.frames': { fa: 'عکس و ویدیو', en: 'Photos and videos' },
  'edit.frames.sub': { fa: 'برای جابه‌جایی، قاب را بکشید.', en: 'Drag a frame to move it.' },
  'edit.frames.hold': { fa: 'برای جابه‌جایی، انگشت را روی قاب نگه دارید و بعد بکشید.', en: 'Hold a frame, then drag it.' },
  'edit.frames.add': { fa: 'افزودن قاب', en: 'Add a frame' },
  'edit.frames.remove': { fa: 'حذف این قاب', en: 'Remove this frame' },
  'edit.frames.cover': { fa: 'جلد', en: 'Cover' },
  'edit.frames.max': { fa: 'یک پست تا {n} قاب می‌گیرد.', en: 'A post takes up to {n|frame|frames}.' },
  'edit.frames.last': {
    fa: 'پستی که عکس دارد، دست‌کم یک عکس نگه می‌دارد. برای برداشتن کامل، پست را حذف کنید.',
    en: 'A post with pictures keeps at least one. To take it down, delete the post.',
  },
  'edit.frames.locked': { fa: 'عکس‌های این پست را اینجا نمی‌شود عوض کرد.', en: 'This post’s pictures can’t be changed here.' },
  'edit.explore.warn': {
    fa: 'با هر تغییر در عکس‌ها، پست دوباره بررسی می‌شود و تا آن وقت در کاوش نیست.',
    en: 'After any change to its pictures, the post is reviewed again, and stays out of Explore until then.',
  },
  'edit.explore.promoted': {
    fa: 'زمان ارتقا در این مدت هم می‌گذرد: {n} باقی مانده.',
    en: 'Its promotion keeps running meanwhile: {n} left.',
  },
  'edit.poll.locked': {
    fa: '{n} نفر رأی {n?داده است|داده‌اند}. گزینه‌ها همان می‌مانند؛ پرسش هنوز ویرایش می‌شود.',
    en: '{n|person has|people have} voted. The options stay; you can still change the question.',
  },
  'edit.comments': COMMENTS,
  'edit.comments.sub': {
    fa: 'وقتی بسته باشد، کسی زیر این پست نظر نمی‌گذارد.',
    en: 'When they’re closed, nobody can comment on this post.',
  },
  'edit.failed': { fa: 'ویرایش ثبت نشد. پست همان است که بود.', en: 'Your changes weren’t saved. The post is as it was.' },
  'edit.unsure': { fa: 'شاید ویرایش ثبت شده باشد. دوباره امتحان کنید.', en: 'Your changes may be saved already. Try again.' },
  'edit.partly': {
    fa: 'فقط بخشی از ویرایش ثبت شد. برای بقیه دوباره امتحان کنید.',
    en: 'Only some of your changes were saved. Try again for the rest.',
  },
  'edit.failed.retry': TRY_AGAIN,
  'edit.failed.poll': {
    fa: 'به این نظرسنجی رأی داده‌اند؛ گزینه‌ها عوض نمی‌شوند.',
    en: 'People have voted in this poll, so its options stay.',
  },
  'edit.failed.words': {
    fa: 'یکی از واژه‌ها برای بررسی علامت خورد. پست سر جایش است.',
    en: 'One of the words was flagged. The post is still as it was.',
  },
  'edit.leave': { fa: 'ویرایش رها شود؟', en: 'Leave without saving?' },
  'edit.leave.body': { fa: 'چیزی که هنوز ثبت نشده، از دست می‌رود.', en: 'Whatever isn’t saved yet will be lost.' },
  'edit.leave.yes': { fa: 'خروج بدون ثبت', en: 'Leave' },
  'edit.history': { fa: 'تاریخچهٔ ویرایش', en: 'Edit history' },
  'edit.history.count': { fa: '{n} بار ویرایش شده', en: '{n|edit|edits}' },
  'edit.history.empty': { fa: 'هنوز ویرایشی ثبت نشده', en: 'No edits yet' },
  'edit.history.caption': { fa: 'متن پیش از این', en: 'Earlier text' },
  'edit.history.media': { fa: 'عکس‌ها', en: 'Pictures' },
  'edit.history.vote': POLL,
  'edit.history.comments': COMMENTS,
  'edit.history.place': CITY,
  'edit.history.mentions': PEOPLE,
  'edit.history.tags': { fa: 'هشتگ‌ها', en: 'Hashtags' },
  'edit.history.state': ARCHIVE,
} satisfies Words<'edit'>
