/*
 * Covers a user's time as a star, while it runs and after it ends: the time left, the counts of
 * what it brought and the latest visits.
 */
import { LIKES, VIEWS } from '../phrases'
import type { Words } from '../words'

/**
 * `boostLive.over` ends in a colon in both languages, so the figures must follow it; with none to
 * show, `boostLive.over.none` stands as a full message. `boostLive.minutes` and `boostLive.hours`
 * hold no number in Persian, and the English `{n?…|…}` only picks the word, so the number has to
 * be shown beside them: 1 gives “minute left”, 5 gives “minutes left”.
 */
export const boostLive = {
  'boostLive.title': { fa: 'ستارهٔ شما', en: 'Your star' },
  'boostLive.running': { fa: 'هم‌اکنون جزو اولین کارت‌های اطراف', en: 'Among the first in Around right now' },
  'boostLive.over': { fa: 'ستاره شدنتان تمام شد. این‌ها را برایتان آورد:', en: 'Your time as a star is over. Here’s what it brought you:' },
  'boostLive.over.none': {
    fa: 'ستاره شدنتان تمام شد. این بار بازدیدی برای نمایش نیست.',
    en: 'Your time as a star is over. No visits to show this time.',
  },
  'boostLive.minutes': { fa: 'دقیقه مانده', en: '{n?minute|minutes} left' },
  'boostLive.hours': { fa: 'ساعت مانده', en: '{n?hour|hours} left' },
  'boostLive.views': VIEWS,
  'boostLive.likes': LIKES,
  'boostLive.requests': { fa: 'درخواست پیام', en: 'Message requests' },
  'boostLive.who': { fa: 'بازدیدکنندگان', en: 'Visitors' },
  'boostLive.feed': { fa: 'تازه‌ترین بازدیدها', en: 'Latest visits' },
  'boostLive.empty': { fa: 'هنوز بازدیدی برای نمایش نیست.', en: 'No visits to show yet.' },
  'boostLive.beat.someone': { fa: 'یک نفر', en: 'Someone' },
  'boostLive.beat.view': { fa: 'کارت شما را دید', en: 'saw your card' },
  'boostLive.preview': { fa: 'کارت شما در «اطراف»', en: 'Your card in Around' },
  'boostLive.preview.first': { fa: 'جلوتر از معمول', en: 'Shown earlier' },
} satisfies Words<'boostLive'>
