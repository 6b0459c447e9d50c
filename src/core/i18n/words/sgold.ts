/*
 * Gives the Persian and English text about Gold membership: whether it is on and until when, how
 * to earn it, and what it brings. The ways to get it pair a title with a hint, while the perks are
 * single short labels. The hints are worded with care, since days of Gold are only one of the
 * possible rewards for an invitation or a high rank.
 */
import type { Words } from '../words'

/**
 * `sgold.until` needs both a number of days and a date, so a membership without an end uses
 * `sgold.noExpiry` rather than an empty slot. With 1 day the English begins "1 day left, until",
 * with 12 "12 days left, until". The five minutes in `sgold.perk.voice` are fixed text in both
 * languages and must follow the real limit.
 */
export const sgold = {
  'sgold.active': { fa: 'طلایی فعال است', en: 'Gold is on' },
  'sgold.until': { fa: '{n} روز باقی‌مانده، تا {date}', en: '{n|day|days} left, until {date}' },
  'sgold.noExpiry': { fa: 'بدون تاریخ پایان', en: 'No end date' },
  'sgold.off': { fa: 'طلایی فعال نیست', en: 'Gold is off' },
  'sgold.off.body': {
    fa: 'طلایی چیزی از امکانات فعلی کم نمی‌کند، فقط چند امکان تازه اضافه می‌کند.',
    en: 'Gold takes nothing away from what you have. It only adds to it.',
  },
  'sgold.ways': { fa: 'چطور طلایی شوید', en: 'How to get it' },
  'sgold.way.invite': { fa: 'دوستانتان را دعوت کنید', en: 'Invite friends' },
  'sgold.way.invite.hint': { fa: 'یکی از جایزه‌ها چند روز طلایی است', en: 'One of the rewards is days of Gold' },
  'sgold.way.ranking': { fa: 'در رتبه‌بندی بالا بروید', en: 'Climb a leaderboard' },
  'sgold.way.ranking.hint': { fa: 'جایزهٔ رتبه‌های بالا می‌تواند روزهای طلایی باشد', en: 'Top prizes can include days of Gold' },
  'sgold.perks': { fa: 'با طلایی چه دارید', en: 'What you get' },

  'sgold.perk.viewers': { fa: 'بازدیدکنندگان پروفایل', en: 'Who viewed you' },
  'sgold.perk.cards': { fa: 'کارت نامحدود', en: 'Unlimited cards' },
  'sgold.perk.city': { fa: 'هر شهری', en: 'Any city' },
  'sgold.perk.filters': { fa: 'همهٔ فیلترها', en: 'Every filter' },
  'sgold.perk.undo': { fa: 'برگرداندن کارت', en: 'Undo a card' },
  'sgold.perk.invisible': { fa: 'بازدید ناشناس', en: 'Browse invisibly' },
  'sgold.perk.players': { fa: 'انتخاب حریف', en: 'Choose your opponent' },
  'sgold.perk.ads': { fa: 'تبلیغ کمتر', en: 'Fewer ads' },
  'sgold.perk.messages': { fa: 'پیام نامحدود', en: 'Unlimited messages' },
  'sgold.perk.voice': { fa: 'پیام صوتی ۵ دقیقه‌ای', en: '5-minute voice messages' },
  'sgold.perk.skin': { fa: 'همهٔ رنگ‌های چت', en: 'Every chat colour' },
  'sgold.perk.spin': { fa: 'گردونهٔ رایگان بیشتر', en: 'More free spins' },
  'sgold.perk.chest': { fa: 'صندوق روزانهٔ بزرگ‌تر', en: 'A bigger daily chest' },
  'sgold.perk.crown': { fa: 'تاج روی عکس شما', en: 'A crown on your photo' },
  'sgold.perk.support': { fa: 'پشتیبانی سریع‌تر', en: 'Faster support' },
} satisfies Words<'sgold'>
