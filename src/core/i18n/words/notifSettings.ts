/*
 * Words the notification settings screen, including the banners for blocked or switched-off
 * notifications, the quiet hours and the note on a choice that can't be turned off. Blocked and
 * off are separate states: the first sends people to the phone's or browser's settings, the second
 * offers a button to turn notifications on.
 */
import { NOTIFICATIONS } from '../phrases'
import type { Words } from '../words'

/**
 * Keys ending in .web replace their base text where a browser is in use, because there the cure
 * lies beside the page's address and not in the phone's settings. The phone settings button
 * therefore has no .web form. The range takes {from} and {to}, so 23:00 and 07:00 read "From 23:00
 * to 07:00". The quiet hours text promises an effect only while the app is open.
 */
export const notifSettings = {
  'notifSettings.title': NOTIFICATIONS,
  'notifSettings.subtitle': { fa: 'انتخاب کنید از چه چیزهایی خبرتان کنیم.', en: 'Choose what we tell you about.' },
  'notifSettings.subtitle.web': {
    fa: 'انتخاب کنید از چه چیزهایی خبرتان کنیم؛ در این مرورگر و در گوشی.',
    en: 'Choose what we tell you about, here and on your phone.',
  },

  'notifSettings.blocked.title': { fa: 'اعلان‌های کیورا بسته است', en: 'Kivora’s notifications are blocked' },
  'notifSettings.blocked.body': {
    fa: 'در تنظیمات گوشی به کیورا اجازهٔ اعلان بدهید تا پیام‌ها و نوبت‌هایتان را از دست ندهید.',
    en: 'Allow them in your phone’s settings, so that you don’t miss messages and turns.',
  },
  'notifSettings.blocked.cta': { fa: 'باز کردن تنظیمات گوشی', en: 'Open phone settings' },
  'notifSettings.blocked.title.web': { fa: 'مرورگر اعلان‌ها را بسته است', en: 'Your browser blocks notifications' },
  'notifSettings.blocked.body.web': {
    fa: 'روی نشان کنار نشانی صفحه بزنید و اعلان‌ها را مجاز کنید.',
    en: 'Tap the sign beside the page’s address and allow notifications.',
  },

  'notifSettings.off.title': { fa: 'اعلان‌ها خاموش است', en: 'Notifications are off' },
  'notifSettings.off.body': {
    fa: 'وقتی برنامه بسته است، از پیام‌ها و نوبت‌هایتان باخبر نمی‌شوید.',
    en: 'While the app is closed, you won’t hear about messages and turns.',
  },
  'notifSettings.off.cta': { fa: 'روشن کردن اعلان‌ها', en: 'Turn on notifications' },

  'notifSettings.locked': { fa: 'برای امنیت حسابتان خاموش نمی‌شود', en: 'Can’t be turned off, to keep your account safe' },
  'notifSettings.quiet.title': { fa: 'ساعت‌های سکوت', en: 'Quiet hours' },
  'notifSettings.quiet.range': { fa: 'از {from} تا {to}', en: 'From {from} to {to}' },
  'notifSettings.quiet.body': {
    fa: 'وقتی برنامه باز است، در این ساعت‌ها فقط خبرهای مهم صدا و لرزش دارند، مثل پیام، آشنایی و نوبت بازی. وقتی بسته است، تنظیمات گوشی تعیین می‌کند.',
    en: 'While the app is open, only what matters makes a sound or vibrates during these hours, such as messages, matches and your turn. While it’s closed, your phone’s own settings decide.',
  },
} satisfies Words<'notifSettings'>
