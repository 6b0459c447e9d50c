/*
 * Words the permissions screen, where each permission has a name and a .why text giving its
 * purpose. Names shared with other screens come from the common phrases.
 */
import { CAMERA, GALLERY, NOTIFICATIONS } from '../phrases'
import type { Words } from '../words'

/**
 * The two foot texts differ because a blocked permission is restored in different places: the
 * phone's settings for the app, the browser's settings for this site on the web. The intro
 * promises that Kivora works without any permission, so a feature that comes to require one makes
 * that text untrue.
 */
export const perms = {
  'perms.intro': {
    fa: 'کیورا هر دسترسی را فقط وقتی می‌خواهد که لازم باشد. بی هیچ‌کدام هم کار می‌کند.',
    en: 'Kivora asks for a permission only when it’s needed, and works without any of them.',
  },
  'perms.group.device': { fa: 'گوشی', en: 'Your phone' },
  'perms.group.notify': { fa: 'خبر دادن', en: 'Keeping you posted' },
  'perms.camera': CAMERA,
  'perms.camera.why': { fa: 'برای عکس گرفتن و سلفی‌های تأیید', en: 'For taking photos and verification selfies' },
  'perms.photos': GALLERY,
  'perms.photos.why': { fa: 'برای انتخاب عکس و ویدیوهای گوشی', en: 'To pick photos and videos on this phone' },
  'perms.mic': { fa: 'میکروفون', en: 'Microphone' },
  'perms.mic.why': { fa: 'برای پیام صوتی', en: 'For voice notes' },
  'perms.notify': NOTIFICATIONS,
  'perms.notify.why': {
    fa: 'در «تنظیمات ← اعلان‌ها» انتخاب کنید چه خبرهایی برسد.',
    en: 'Choose what you hear about in Settings → Notifications.',
  },
  'perms.foot': {
    fa: 'دسترسی بسته را فقط از تنظیمات گوشی می‌شود باز کرد.',
    en: 'A blocked permission can only be turned on in the phone’s own settings.',
  },
  'perms.foot.web': {
    fa: 'دسترسی بسته را از تنظیمات همین سایت در مرورگر باز کنید.',
    en: 'Turn a blocked permission on in your browser’s settings for this site.',
  },
} satisfies Words<'perms'>
