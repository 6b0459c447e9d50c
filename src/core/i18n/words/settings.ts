/*
 * Supplies the Persian and English labels for the settings list: group headings, row titles and
 * the short hint beneath a row. Many hints report a current value, so they hold named slots for
 * the reader of this table to fill, such as a date or a balance. A few entries are not written
 * here but point to shared phrases, so an edit to one of those in `../phrases` also changes the
 * text wherever else that phrase is used. To reword only the settings row, replace the reference
 * with its own `fa` and `en` pair.
 */
import { DAYS, EXPLORE, GOLD, NOTIFICATIONS, YOU } from '../phrases'
import type { Words } from '../words'

/**
 * A slot's name must be the same in `fa` and `en`, because one set of values serves both
 * languages. Where English needs a noun that agrees with the number, its slot also carries the
 * singular and plural: with d = 1 and c = 20, `settings.wallet.hint` reads "1 gem and 20 coins",
 * while the Persian noun stays the same after any number. `settings.notif.hint` and
 * `settings.notif.hintQuiet` take the same two values, so 4 and 7 give "4 of 7 kinds are on" or "4
 * of 7 kinds on · quiet hours set"; keep their slots alike.
 */
export const settings = {
  'settings.search': { fa: 'جستجو در تنظیمات', en: 'Search settings' },
  'settings.search.none': { fa: 'چیزی پیدا نشد', en: 'Nothing found' },
  'settings.identity.noHandle': { fa: 'هنوز نام کاربری ندارید', en: 'No username yet' },

  'settings.group.you': YOU,
  'settings.group.money': { fa: 'طلایی و کیف پول', en: 'Gold and wallet' },
  'settings.group.app': { fa: 'برنامه', en: 'App' },
  'settings.group.look': { fa: 'ظاهر و حافظه', en: 'Look and storage' },
  'settings.group.help': { fa: 'کمک و دربارهٔ ما', en: 'Help and about' },

  'settings.account.hint': { fa: 'راه ورود، نام کاربری و خروج', en: 'How you sign in, username, sign out' },
  'settings.status.limited': { fa: '{n} محدودیت فعال', en: '{n|active restriction|active restrictions}' },
  'settings.status.notices': { fa: '{n} پیام نخوانده از تیم کیورا', en: '{n|unread notice|unread notices} from Kivora' },
  'settings.status.past': { fa: 'الان محدودیتی ندارید', en: 'No restrictions now' },
  'settings.row.privacy': { fa: 'حریم خصوصی', en: 'Privacy' },
  'settings.privacy.hint': { fa: 'پیام اول از: {who}', en: 'First messages from: {who}' },
  'settings.row.security': { fa: 'امنیت', en: 'Security' },
  'settings.security.hint': { fa: 'رمز، ورود دومرحله‌ای و دستگاه‌ها', en: 'Password, two-step sign-in, devices' },

  'settings.row.gold': GOLD,
  'settings.gold.off': { fa: 'ببینید طلایی چه دارد', en: 'See what Gold brings' },
  'settings.gold.until': { fa: 'تا {date}', en: 'Until {date}' },
  'settings.gold.days': DAYS,
  'settings.wallet.hint': { fa: '{d} الماس و {c} سکه', en: '{d|gem|gems} and {c|coin|coins}' },
  'settings.sponsor.title': { fa: 'حمایت از کیورا', en: 'Support Kivora' },
  'settings.sponsor.hint': { fa: 'کمک کنید کیورا سرپا بماند', en: 'Help keep Kivora going' },

  'settings.row.notif': NOTIFICATIONS,
  'settings.notif.hint': { fa: '{on} از {all} دسته روشن است', en: '{on} of {all} kinds are on' },
  'settings.notif.hintQuiet': { fa: '{on} از {all} دسته روشن · ساعت سکوت فعال', en: '{on} of {all} kinds on · quiet hours set' },
  'settings.row.chat': { fa: 'گفتگوها', en: 'Chats' },
  'settings.chat.hint': { fa: 'رنگ، پیام صوتی و خواندن پیام‌ها', en: 'Colour, voice notes, read receipts' },
  'settings.row.feed': EXPLORE,
  'settings.feed.hint': { fa: 'پست‌های چه کسانی را ببینید', en: 'Whose posts you see' },
  'settings.perms.title': { fa: 'دسترسی‌ها', en: 'Permissions' },
  'settings.perms.missing': { fa: 'دوربین یا میکروفون روشن نیست', en: 'Camera or microphone isn’t on' },
  'settings.perms.allOn': { fa: 'دوربین و میکروفون روشن است', en: 'Camera and microphone are on' },

  'settings.look.title': { fa: 'ظاهر و زبان', en: 'Look and language' },
  'settings.storage.title': { fa: 'حافظه و اینترنت', en: 'Storage and data' },
  'settings.storage.hint': { fa: 'پخش خودکار ویدیو و فضای گوشی', en: 'Autoplay and space on this phone' },

  'settings.support.hint': { fa: 'سؤال، مشکل یا پیشنهاد', en: 'Questions, problems, ideas' },
  'settings.support.open': { fa: '{n} درخواست باز', en: '{n|open request|open requests}' },
  'settings.row.legal': { fa: 'قوانین و مقررات', en: 'Rules and policies' },
  'settings.legal.hint': { fa: 'شرایط استفاده، حریم خصوصی، ایمنی', en: 'Terms of use, privacy, safety' },
  'settings.about.title': { fa: 'دربارهٔ کیورا', en: 'About Kivora' },
  'settings.about.hint': { fa: 'نسخه، مجوزها و وب‌سایت', en: 'Version, licences, website' },
  'settings.row.credits': { fa: 'مجوزها', en: 'Licences' },
  'settings.credits.hint': { fa: 'کار دیگران در این برنامه', en: 'The work of others in this app' },

  'settings.version': { fa: 'کیورا {v} ({b})', en: 'Kivora {v} ({b})' },
  'settings.madeIn': { fa: 'ساخته‌شده در ایران', en: 'Made in Iran' },
  'settings.cardsLeft': { fa: 'تا دستهٔ بعدی حداکثر {n} کارت دارید', en: 'Up to {n|card|cards} left until the next set' },
} satisfies Words<'settings'>
