/*
 * Provides the texts for a user's own list of likes, comments, follows and similar actions. They
 * cover the title and its hint, the filters, the empty states, a footnote and a short label for
 * each kind of entry. The filter names are shared pairs from phrases, while the rest is written
 * here.
 */
import { ALL, COMMENTS, PEOPLE, POSTS_TITLE } from '../phrases'
import type { Words } from '../words'

/**
 * The hint shows how counts work: `translate` first turns '{n|entry|entries}' into '{n} entry' or
 * '{n} entries', then fills the number, so 1 gives '1 entry' and 12 gives '12 entries'. The
 * Persian noun stays the same after a number and needs only '{n}'. 'activity.none.filtered' quotes
 * the name of the filter that shows everything, so it has to be reworded along with `ALL`. The
 * part after 'activity.k.' names a kind of entry, and a new kind needs its own text here.
 */
export const activity = {
  'activity.title': { fa: 'فعالیت شما', en: 'Your activity' },
  'activity.hint': { fa: '{n} مورد', en: '{n|entry|entries}' },
  'activity.hint.none': { fa: 'لایک‌ها، نظرها و دنبال‌کردن‌ها', en: 'Likes, comments and follows' },
  'activity.all': ALL,
  'activity.people': PEOPLE,
  'activity.posts': POSTS_TITLE,
  'activity.comments': COMMENTS,
  'activity.none': { fa: 'هنوز چیزی اینجا نیست', en: 'Nothing here yet' },
  'activity.none.sub': {
    fa: 'هرچه با این گوشی لایک یا دنبال کنید یا برایش نظر بنویسید، اینجا پیدایش می‌کنید.',
    en: 'Whatever you like, follow or comment on with this phone, you’ll find it here again.',
  },
  'activity.none.filtered': { fa: 'در این دسته چیزی نیست. «همه» را ببینید.', en: 'Nothing of this kind. Look under All.' },
  'activity.foot': {
    fa: 'فقط شما این فهرست را می‌بینید. {n} مورد آخر روی همین گوشی می‌ماند.',
    en: 'Only you can see this list. The last {n} entries stay on this phone.',
  },
  'activity.k.profileLike': { fa: 'لایک به پروفایل', en: 'Liked a profile' },
  'activity.k.profilePass': { fa: 'رد کردن پروفایل', en: 'Passed on a profile' },
  'activity.k.profileGift': { fa: 'هدیه', en: 'Sent a gift' },
  'activity.k.postLike': { fa: 'لایک پست', en: 'Liked a post' },
  'activity.k.postComment': { fa: 'نظر', en: 'Commented' },
  'activity.k.commentLike': { fa: 'لایک نظر', en: 'Liked a comment' },
  'activity.k.follow': { fa: 'دنبال کردن', en: 'Followed' },
} satisfies Words<'activity'>
