/*
 * Words the radar map: searching an area, picking a person, and the empty and Gold-only states.
 * Its note tells people that a circle marks an approximate area, which must stay true of what the
 * map draws.
 */
import { CLOSE } from '../phrases'
import type { Words } from '../words'

/**
 * The hint describes two taps, one to pick a person and another to open the profile. In the count,
 * 1 reads "1 person found here".
 */
export const radar = {
  'radar.title': { fa: 'رادار', en: 'Radar' },
  'radar.subtitle': { fa: 'آدم‌های تازه، روی نقشه', en: 'New people, on the map' },
  'radar.close': CLOSE,
  'radar.filter': { fa: 'فیلترها', en: 'Filters' },
  'radar.recentre': { fa: 'برگشت به محدودهٔ من', en: 'Back to my area' },
  'radar.searchHere': { fa: 'جستجو در این محدوده', en: 'Search this area' },
  'radar.here': { fa: '{n} نفر اینجا پیدا شد', en: '{n|person|people} found here' },
  'radar.empty.title': { fa: 'کسی برای نمایش نیست', en: 'Nobody to show here' },
  'radar.empty.body': { fa: 'نقشه را کوچک‌تر کنید یا فیلترها را بازتر.', en: 'Zoom out, or widen your filters.' },
  'radar.sweeping': { fa: 'در حال گشتن محدوده…', en: 'Sweeping the area…' },
  'radar.hint': { fa: 'یک نفر را انتخاب کنید و برای دیدن پروفایلش دوباره بزنید', en: 'Pick someone, then tap again to open their profile' },
  'radar.approxNote': { fa: 'دایره محدودهٔ تقریبی است، نه نقطهٔ دقیق', en: 'The circle is an approximate area, not an exact point' },
  'radar.gold': { fa: 'رادار کامل برای عضوهای طلایی است', en: 'The full radar is for Gold members' },
} satisfies Words<'radar'>
