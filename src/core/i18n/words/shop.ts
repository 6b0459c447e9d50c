/*
 * Holds the Persian and English labels for shop items: buying, using, renewing, and what is still
 * lacking for a purchase or an unlock.
 */
import { BAZAAR, OWNED } from '../phrases'
import type { Words } from '../words'

/**
 * `shop.rentDays` starts with a dot and `shop.renewal` ends with a colon because they are
 * fragments meant to sit beside other text. A shortage has one key per currency, as the noun
 * differs: 1 gives "1 coin short" or "1 gem short", 3 gives "3 coins short".
 */
export const shop = {
  'shop.title': BAZAAR,
  'shop.buy': { fa: 'خرید', en: 'Buy' },
  'shop.use': { fa: 'استفاده', en: 'Use' },
  'shop.inUse': { fa: 'روی شماست', en: 'In use' },
  'shop.owned': OWNED,
  'shop.free': { fa: 'رایگان', en: 'Free' },
  'shop.renewal': { fa: 'تمدید:', en: 'Renewal:' },
  'shop.renew': { fa: 'تمدید', en: 'Renew' },
  'shop.daysLeft': { fa: '{n} روز مانده', en: '{n|day|days} left' },
  'shop.rentDays': { fa: '· {n} روز', en: '· {n|day|days}' },
  'shop.shortBy': { fa: '{n} سکه کم دارید', en: '{n|coin|coins} short' },
  'shop.shortByGem': { fa: '{n} الماس کم دارید', en: '{n|gem|gems} short' },
  'shop.locked': { fa: '{n} تای دیگر مانده', en: '{n} left to unlock' },
  'shop.allYours': { fa: 'همه مال شماست', en: 'You own all of them' },
} satisfies Words<'shop'>
