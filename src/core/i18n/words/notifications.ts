/*
 * Words the notification list: its filters, age groups, summary counts, item actions, and the
 * empty, failed and clearing states. Labels that also occur elsewhere come from the shared
 * phrases, so editing one of those changes other screens as well. The texts are plain data with
 * placeholders in braces. Whoever shows one has to supply values under the same names, such as {n}
 * and {name}.
 */
import {
  ACCEPT,
  ALL,
  CANCEL,
  CLEAR,
  DELETE,
  GAMES_KIND,
  NOTIFICATIONS,
  OTHER_PEOPLE,
  PLAY,
  POSTS_TITLE,
  REPLY,
  TRY_AGAIN,
} from '../phrases'
import type { Words } from '../words'

/**
 * The age groups are rolling spans, not calendar days, whatever the keys suggest: something that
 * came at 23:00 and is read at 09:00 is ten hours old and still fits "Last 24 hours". In the
 * matches text {n} leaves out the person who is named, so five matches need n = 4. Clearing is
 * worded as a question with a body, a confirmation and a cancel label; the body promises that
 * messages, gifts and games stay, so the action behind it must touch nothing but the list.
 */
export const notifications = {
  'notifications.title': NOTIFICATIONS,
  'notifications.markAll': { fa: 'همه را دیدم', en: 'Mark all as seen' },
  'notifications.settings': { fa: 'تنظیمات اعلان‌ها', en: 'Notification settings' },
  'notifications.new': { fa: 'اعلان تازه', en: 'New notification' },

  'notifications.meanwhile': { fa: '{n} خبر تازه', en: '{n} new notifications' },
  'notifications.meanwhile.body': { fa: 'وقتی سرتان گرم بود رسید', en: 'While you were busy' },
  'notifications.meanwhile.chats': { fa: '{n} خبر تازه در گفتگوهایتان', en: '{n} updates in your chats' },

  'notifications.matches': { fa: 'شما و {name} و {n} نفر دیگر همدیگر را پسندیدید', en: 'You’ve matched with {name} and {n} more' },

  'notifications.filter.all': ALL,
  'notifications.filter.people': OTHER_PEOPLE,
  'notifications.filter.posts': POSTS_TITLE,
  'notifications.filter.games': GAMES_KIND,
  'notifications.filter.rewards': { fa: 'جایزه‌ها', en: 'Rewards' },
  'notifications.filter.system': { fa: 'سیستم', en: 'System' },

  'notifications.today': { fa: '۲۴ ساعت گذشته', en: 'Last 24 hours' },
  'notifications.earlier': { fa: '۷ روز گذشته', en: 'Last 7 days' },
  'notifications.older': { fa: 'قدیمی‌تر', en: 'Older' },
  'notifications.sum.views': { fa: '{n} بازدید امروز', en: '{n} viewed you today' },
  'notifications.sum.matches': { fa: '{n} آشنایی', en: '{n} matched' },
  'notifications.sum.turns': { fa: '{n} در بازی‌ها', en: '{n} in games' },
  'notifications.sum.messages': { fa: '{n} پیام', en: '{n} in chats' },

  'notifications.act.follow': { fa: 'دنبال کردن', en: 'Follow' },
  'notifications.act.following': { fa: 'دنبال می‌کنید', en: 'Following' },
  'notifications.act.accept': ACCEPT,
  'notifications.act.dismiss': { fa: 'حذف این اعلان', en: 'Delete this notification' },
  'notifications.act.claim': { fa: 'کیف پول', en: 'Wallet' },
  'notifications.act.play': PLAY,
  'notifications.act.reply': REPLY,
  'notifications.act.seen': { fa: 'دیدم', en: 'Seen' },
  'notifications.act.remove': DELETE,
  'notifications.act.hello': { fa: 'سلام کنید', en: 'Say hello' },

  'notifications.offline': { fa: 'اعلان‌ها دریافت نشد', en: 'Your notifications didn’t load' },
  'notifications.retry': TRY_AGAIN,
  'notifications.empty.title': { fa: 'شهر آرام است', en: 'The city is quiet' },
  'notifications.empty.body': {
    fa: 'لایک‌ها، نوبت‌های بازی و هدیه‌ها اینجا پیدا می‌شوند.',
    en: 'Likes, turns and gifts will turn up here.',
  },
  'notifications.empty.filter': { fa: 'اینجا خبری نیست', en: 'Nothing here' },

  'notifications.clear': { fa: 'پاک کردن اعلان‌ها', en: 'Clear notifications' },
  'notifications.clearAsk': { fa: 'اعلان‌ها پاک شوند؟', en: 'Clear your notifications?' },
  'notifications.clearBody': {
    fa: 'فقط از این فهرست می‌روند. پیام‌ها، هدیه‌ها و بازی‌هایتان می‌مانند.',
    en: 'They only leave this list. Your messages, gifts and games stay.',
  },
  'notifications.clearYes': CLEAR,
  'notifications.cancel': CANCEL,
} satisfies Words<'notifications'>
