import { CANCEL, LATER } from '../phrases'
import type { Words } from '../words'

export const update = {
  'update.title.forced': { fa: 'به‌روزرسانی لازم است', en: 'Time to update' },
  'update.title.soft': { fa: 'نسخهٔ تازه رسید', en: 'A new version is here' },
  'update.lead.forced': {
    fa: 'این نسخه دیگر پشتیبانی نمی‌شود. برای ادامه، نسخهٔ تازه را نصب کنید.',
    en: 'This version no longer works. Install the new one to carry on.',
  },
  'update.lead.soft': { fa: 'نسخهٔ {version} برای نصب آماده است.', en: 'Version {version} is ready to install.' },
  'update.current': { fa: 'نسخهٔ فعلی', en: 'Your version' },
  'update.next': { fa: 'نسخهٔ تازه', en: 'New version' },
  'update.whatsNew': { fa: 'چه چیزی تازه است', en: 'What’s new' },
  'update.cta': { fa: 'به‌روزرسانی', en: 'Update' },
  'update.later': LATER,
  'update.via.store': { fa: 'از {store}', en: 'From {store}' },
  'update.via.direct': { fa: 'دانلود مستقیم فایل نصب', en: 'Downloads the installer directly' },
  'update.openFailed': { fa: 'باز نشد. دوباره تلاش کنید.', en: 'That didn’t open. Please try again.' },
  'update.dl.downloading': { fa: 'در حال دریافت', en: 'Downloading' },
  'update.dl.paused': { fa: 'متوقف شد', en: 'Paused' },
  'update.dl.background': { fa: 'ادامه در پس‌زمینه', en: 'Run in background' },
  'update.dl.ready': { fa: 'آمادهٔ نصب', en: 'Ready to install' },
  'update.dl.install': { fa: 'نصب', en: 'Install' },
  'update.dl.cancel': CANCEL,
  'update.dl.failed': { fa: 'دریافت نشد. دوباره تلاش کنید.', en: 'The download failed. Please try again.' },
  'update.dl.badSignature': {
    fa: 'فایل سالم نیست و نصب نشد. دوباره تلاش کنید.',
    en: 'The file was damaged, so it wasn’t installed. Please try again.',
  },
  'update.dl.permission.lead': {
    fa: 'اندروید برای نصب از داخل برنامه اجازه می‌خواهد. یک بار روشنش کنید؛ دیگر نمی‌پرسد.',
    en: 'Android needs your permission to install from inside the app. Turn it on once and it won’t ask again.',
  },
  'update.dl.permission.cta': { fa: 'باز کردن تنظیمات', en: 'Open settings' },
  'update.dl.handoff': {
    fa: 'صفحهٔ نصب اندروید باز می‌شود. بعد از نصب، برنامه را دوباره باز کنید.',
    en: 'Android’s installer will open. Afterwards, open the app again.',
  },
  'update.bundle.title': { fa: 'به‌روزرسانی آماده است', en: 'Your update is ready' },
  'update.bundle.lead': {
    fa: 'چند ثانیه طول می‌کشد و برنامه خودش باز می‌شود. لازم نیست چیزی نصب کنید.',
    en: 'It takes a few seconds and the app reopens by itself. Nothing to install, nowhere to go.',
  },
  'update.bundle.forced': {
    fa: 'این نسخه یک اشکال جدی را برطرف می‌کند. چند ثانیه طول می‌کشد و برنامه خودش باز می‌شود.',
    en: 'This version fixes a serious problem. It takes a few seconds, and the app reopens by itself.',
  },
  'update.bundle.cta': { fa: 'همین حالا', en: 'Update now' },
  'update.bundle.busy': { fa: 'در حال به‌روزرسانی…', en: 'Updating…' },
} satisfies Words<'update'>
