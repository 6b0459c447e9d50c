import { HOURS, LATER, START } from '../phrases'
import type { Words } from '../words'

export const win = {
  'win.gift.gold.title': { fa: '{n} روز طلایی، هدیهٔ ما', en: '{n|day|days} of Gold, on us' },
  'win.gift.gold.sub': { fa: 'فعال تا {date}', en: 'Active until {date}' },
  'win.gift.gold.viewers': { fa: 'ببینید چه کسی پروفایلتان را دیده', en: 'See who viewed your profile' },
  'win.gift.gold.viewers.sub': { fa: 'از همین حالا، با چهره', en: 'Starting now, with faces' },
  'win.gift.gold.cards': { fa: 'کارت نامحدود', en: 'Unlimited cards' },
  'win.gift.gold.cards.sub': { fa: 'بدون صبر کردن برای دستهٔ بعدی', en: 'No waiting for the next set' },
  'win.gift.gold.messages': { fa: 'پیام نامحدود به آدم‌های تازه', en: 'Unlimited messages to new people' },
  'win.gift.gold.messages.sub': { fa: 'بدون سقف روزانه', en: 'No daily limit' },
  'win.gift.cta': START,
  'win.gift.coins.title': { fa: '{n} سکه، هدیهٔ خوش‌آمد', en: '{n|coin|coins}, a welcome gift' },
  'win.gift.coins.sub': { fa: 'برای بازی‌ها و فروشگاهشان', en: 'For games and their shop' },
  'win.coins.title': { fa: '{n} سکه اضافه شد', en: '{n|coin|coins} added' },
  'win.coins.sub': { fa: 'موجودی الماس: {n}', en: 'You have {n|gem|gems}' },
  'win.coins.cta': { fa: 'بازی کنید', en: 'Play' },
  'win.promote.title': { fa: 'ارتقای پست شروع شد', en: 'Post promoted' },
  'win.promote.sub': { fa: 'تا {date}، ساعت {time} آدم‌های بیشتری آن را می‌بینند', en: 'In front of more people until {date}, {time}' },
  'win.promote.hours': HOURS,
  'win.promote.note': { fa: 'بازدیدها در «پست‌های من»', en: 'Views under “My posts”' },
  'win.promote.live': { fa: 'در حال نمایش', en: 'Live' },
  'win.promote.cta': { fa: 'آمار پست', en: 'Post stats' },
  'win.balance': { fa: 'موجودی', en: 'Balance' },
  'win.unit.coins': { fa: 'سکه', en: 'coins' },
  'win.later': LATER,
} satisfies Words<'win'>
