/*
 * Words the privacy screen, from what shows on the card and who may write first to hiding the
 * card, browsing invisibly, the web page, blocked people and deleting the account. Most settings
 * pair a label with a .sub or .hint text that spells out the consequence, so a change in behaviour
 * has to be matched there. Several settings need more than one text for the same switch, depending
 * on whether it is on, still waiting for a connection, or was ended by something else. The chip
 * labels for name, age and city are shared phrases; the online one is written here.
 */
import { AGE, CITY, EVERYONE, LOCATION, NAME } from '../phrases'
import type { Words } from '../words'

/**
 * Hiding the city has two texts: .city names it through {city}, the plain .sub serves when there
 * is no name to show. Earlier posts keep the city, hence the separate question, where n = 1 reads
 * "1 post of yours". Hiding the card has separate texts for off, on and waiting, so nobody is told
 * that the card is hidden before it is. The seven days of grace stand in both delete.hint and
 * delete.warn and must change together. That warning also points to hiding the card as the milder
 * choice, so it depends on that setting staying available.
 */
export const privacy = {
  'privacy.intro': {
    fa: 'شما تصمیم می‌گیرید چه چیزی دیده شود و چه کسی به شما برسد.',
    en: 'You decide what shows, and who can reach you.',
  },
  // For any change that others don't see yet.
  'privacy.waits': { fa: 'با وصل شدن اینترنت اعمال می‌شود', en: 'Takes effect once you’re online' },
  'privacy.chips.head': { fa: 'روی کارت شما', en: 'On your card' },
  'privacy.chip.name': NAME,
  'privacy.chip.age': AGE,
  'privacy.chip.city': CITY,
  'privacy.chip.online': { fa: 'آنلاین بودن', en: 'Online' },

  'privacy.shown': { fa: 'چه چیزی دیده شود', en: 'What shows' },
  'privacy.showAge': { fa: 'نمایش سن', en: 'Show my age' },
  'privacy.showAge.sub': { fa: 'سن، نه تاریخ تولد', en: 'Your age, not your date of birth' },
  'privacy.showBirthday': { fa: 'تبریک تولد', en: 'Birthday wishes' },
  'privacy.showBirthday.sub': { fa: 'باخبر کردن دوستانتان از روز تولد شما', en: 'Let friends know when it’s your birthday' },
  'privacy.showOnline': { fa: 'نمایش آنلاین بودن', en: 'Show when I’m online' },
  'privacy.showOnline.sub': { fa: 'چراغ آنلاین و آخرین بازدید، با هم', en: 'Your online dot and last visit' },
  'privacy.showCity': { fa: 'نمایش شهر', en: 'Show my city' },
  'privacy.showCity.sub': {
    fa: 'بدون شهر، کارت‌ها از همهٔ کشور می‌آیند و فاصله ندارند',
    en: 'Without a city, cards come from the whole country and show no distance',
  },
  'privacy.showCity.city': {
    fa: '{city}. بدون آن، کارت‌ها از همهٔ کشور می‌آیند و فاصله ندارند',
    en: '{city}. Without it, cards come from the whole country and show no distance',
  },
  'privacy.posts.city': { fa: '{city} از پست‌های قبلی هم برداشته شود؟', en: 'Remove {city} from your earlier posts, too?' },
  'privacy.posts.city.sub': {
    fa: 'نام این شهر هنوز در {n} پست شما دیده می‌شود.',
    en: 'Its name still shows on {n|post|posts} of yours.',
  },
  'privacy.posts.city.yes': { fa: 'برداشته شود', en: 'Remove' },
  'privacy.showDistance': { fa: 'نمایش فاصله', en: 'Show my distance' },
  'privacy.showDistance.sub': { fa: 'فقط فاصلهٔ تقریبی، نه عدد دقیق', en: 'Only a rough distance, never the exact one' },

  'privacy.never': { fa: 'هیچ‌وقت دیده نمی‌شود', en: 'Never shown' },
  'privacy.phone': { fa: 'شماره و ایمیل', en: 'Phone and email' },

  'privacy.reach': { fa: 'چه کسی به شما برسد', en: 'Who can reach you' },
  'privacy.messageFrom': { fa: 'چه کسی می‌تواند اول پیام بدهد', en: 'Who can message you first' },
  // Three of these labels must fit in one line. Each is also shown alone as the current value.
  'privacy.messageFrom.all': EVERYONE,
  'privacy.messageFrom.all.hint': { fa: 'هر کس پروفایل شما را ببیند', en: 'Anyone who sees your profile' },
  'privacy.messageFrom.mutual': { fa: 'آشنایی‌ها', en: 'Matches' },
  'privacy.messageFrom.mutual.hint': {
    fa: 'فقط وقتی هر دو همدیگر را لایک یا دنبال کرده باشید',
    en: 'Only when you’ve both liked or followed each other',
  },
  'privacy.messageFrom.liked': { fa: 'لایک‌های من', en: 'My likes' },
  'privacy.messageFrom.liked.hint': { fa: 'فقط دوستانتان و کسانی که لایک کرده‌اید', en: 'Only your friends and people you’ve liked' },

  'privacy.found': { fa: 'پیدا شدن', en: 'Being found' },
  'privacy.paused': { fa: 'پنهان کردن کارت', en: 'Hide my card' },
  'privacy.paused.sub': {
    fa: 'کارتتان از «اطراف» برداشته می‌شود؛ پروفایل، پست‌ها و گفتگوهایتان باز می‌مانند',
    en: 'Takes your card out of Around. Your profile, posts and chats stay open.',
  },
  'privacy.paused.on': { fa: 'کارتتان پنهان است', en: 'Your card is hidden' },
  'privacy.paused.waits': { fa: 'با وصل شدن اینترنت، کارتتان پنهان می‌شود', en: 'Your card will be hidden once you’re online' },
  'privacy.paused.on.sub': {
    fa: 'در «اطراف» نشانتان نمی‌دهیم؛ پروفایل، پست‌ها و گفتگوهایتان باز می‌مانند',
    en: 'We don’t show you in Around. Your profile, posts and chats stay open.',
  },
  'privacy.invisible': { fa: 'بازدید ناشناس', en: 'Browse invisibly' },
  'privacy.invisible.sub': {
    fa: 'دیدن پروفایل‌ها و پست‌ها، بی‌آنکه نامتان در بازدیدها بیاید',
    en: 'Look at profiles and posts without showing among the visitors',
  },
  'privacy.invisible.over': { fa: 'بازدید ناشناس تمام شد', en: 'You no longer browse invisibly' },
  'privacy.invisible.over.sub': {
    fa: 'عضویت طلایی‌تان تمام شده است و نامتان دوباره در بازدیدها می‌آید.',
    en: 'Your Gold has ended, so you show among the visitors again.',
  },
  'privacy.invisible.gold': { fa: 'فقط برای عضوهای طلایی', en: 'For Gold members' },
  'privacy.refused': {
    fa: 'حساب شما فعلاً اجازهٔ این تغییر را ندارد. تنظیم مثل قبل ماند.',
    en: 'Your account can’t change this right now. The setting is as before.',
  },
  'privacy.web': { fa: 'صفحهٔ من در وب', en: 'My page on the web' },
  'privacy.web.sub': { fa: 'همه آن را می‌بینند و موتورهای جستجو هم پیدایش می‌کنند', en: 'Anyone can see it, and search engines can find it' },
  'privacy.web.off.sub': { fa: 'پروفایلتان صفحه‌ای در وب ندارد', en: 'Your profile has no page on the web' },

  'privacy.location': LOCATION,
  'privacy.locationPolicy': { fa: 'با موقعیت شما چه می‌کنیم', en: 'What we do with your location' },
  'privacy.locationPolicy.hint': { fa: 'کوتاه و روشن', en: 'Short and plain' },

  'privacy.muted': { fa: 'افراد پنهان', en: 'Hidden people' },
  'privacy.blocked': { fa: 'افراد مسدود', en: 'Blocked people' },
  'privacy.blocked.none': { fa: 'کسی مسدود نیست', en: 'Nobody is blocked' },
  'privacy.blocked.none.sub': {
    fa: 'کسی را که مسدود کنید، اینجا می‌بینید و هر وقت خواستید برمی‌گردانید.',
    en: 'Whoever you block shows up here, and you can let them back in.',
  },
  'privacy.unblock': { fa: 'رفع مسدودیت', en: 'Unblock' },

  'privacy.consent': { fa: 'پذیرش قوانین', en: 'Your agreement' },
  'privacy.consent.row': { fa: 'قوانین را پذیرفته‌اید', en: 'You’ve accepted the rules' },

  'privacy.danger': { fa: 'رفتن از کیورا', en: 'Leaving Kivora' },
  'privacy.delete': { fa: 'حذف حساب', en: 'Delete account' },
  'privacy.delete.hint': { fa: 'تا ۷ روز می‌توانید برگردید', en: 'You have 7 days to come back' },
  'privacy.delete.warn': {
    fa: 'پروفایلتان همان لحظه پنهان می‌شود. اگر تا ۷ روز دوباره وارد شوید، همه‌چیز برمی‌گردد؛ بعد از آن گفتگوها، پست‌ها، سکه‌ها، الماس‌ها و عضویت طلایی‌تان از بین می‌روند. اگر فقط استراحت می‌خواهید، کارتتان را پنهان کنید تا دیگر در «اطراف» نشانتان ندهیم.',
    en: 'Your profile is hidden at once. Sign in within 7 days and everything is back; after that, your chats, posts, coins, gems and Gold are gone. If you only need a break, hide your card instead, and we stop showing you in Around.',
  },
  'privacy.delete.confirm': { fa: 'حذف حساب', en: 'Delete my account' },
  'privacy.contact': {
    fa: 'سؤالی دربارهٔ داده‌هایتان دارید؟ به پشتیبانی بنویسید.',
    en: 'Questions about your data? Write to support.',
  },
} satisfies Words<'privacy'>
