/*
 * Labels the filters for posts and two headed sections, with hints that count new posts. The
 * caller passes `n` already formatted, because `translate` only inserts it.
 */
import type { Words } from '../words'

export const explore = {
  'explore.filter.all': { fa: 'همه', en: 'All' },
  'explore.filter.video': { fa: 'ویدیو', en: 'Videos' },
  'explore.filter.photo': { fa: 'عکس', en: 'Photos' },
  'explore.filter.near': { fa: 'نزدیک', en: 'Nearby' },
  'explore.filter.online': { fa: 'آنلاین', en: 'Online' },
  'explore.hot': { fa: 'داغ این روزها', en: 'Hot right now' },
  'explore.hot.hint': { fa: '{n} پست تازه', en: '{n} new posts' },
  'explore.week': { fa: 'بهترین‌های هفته', en: 'Best of the week' },
  'explore.week.hint': { fa: '{n} پست تازه', en: '{n} new posts' },
} satisfies Words<'explore'>
