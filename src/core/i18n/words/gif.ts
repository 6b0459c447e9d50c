/*
 * Labels a GIF search with its sections, its empty result and its loading failure.
 */
import type { Words } from '../words'

/**
 * Keep empty and failed apart: another search word helps the first, a working connection the
 * second.
 */
export const gif = {
  'gif.search': { fa: 'جستجوی گیف', en: 'Search GIFs' },
  'gif.clear': { fa: 'پاک کردن جستجو', en: 'Clear search' },
  'gif.recent': { fa: 'اخیر', en: 'Recent' },
  'gif.hot': { fa: 'داغ', en: 'Trending' },
  'gif.popular': { fa: 'محبوب', en: 'Popular' },
  'gif.empty': { fa: 'گیفی پیدا نشد', en: 'No GIFs found' },
  'gif.emptyHint': { fa: 'کلمهٔ دیگری را امتحان کنید.', en: 'Try another word.' },
  'gif.failed': { fa: 'گیف‌ها نیامدند. اتصال را بررسی کنید.', en: 'The GIFs didn’t load. Check your connection.' },
} satisfies Words<'gif'>
