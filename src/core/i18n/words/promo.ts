/*
 * Words the offers panel and its Lucky Wheel card, whose headline depends on how many free spins
 * are left today.
 */
import type { Words } from '../words'

/**
 * The base headline takes a count, so 3 reads "3 free spins today"; .one spells the number out,
 * and .none points to tomorrow.
 */
export const promo = {
  'promo.title': { fa: 'پیشنهادها', en: 'Offers' },
  'promo.close': { fa: 'بستن پیشنهادها', en: 'Hide offers' },
  'promo.collapse': { fa: 'جمع کردن پیشنهادها', en: 'Collapse offers' },
  'promo.expand': { fa: 'نمایش پیشنهادها', en: 'Show offers' },
  'promo.dot': { fa: 'پیشنهاد {n}', en: 'Offer {n}' },
  'promo.wheel.label': { fa: 'گردونهٔ شانس', en: 'Lucky Wheel' },
  'promo.wheel.head': { fa: 'امروز {n} چرخش رایگان', en: '{n|free spin|free spins} today' },
  'promo.wheel.head.one': { fa: 'امروز یک چرخش رایگان', en: 'One free spin today' },
  'promo.wheel.head.none': { fa: 'چرخش رایگان بعدی، فردا', en: 'Next free spin tomorrow' },
  'promo.wheel.sub': { fa: 'سکه، الماس و صندوق', en: 'Coins, gems and chests' },
} satisfies Words<'promo'>
