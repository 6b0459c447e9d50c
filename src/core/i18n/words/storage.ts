/*
 * Provides the Persian and English wording for data use and phone space: autoplay of videos, the
 * space the app takes up, and clearing its cache. Clearing has its own run of texts, from the
 * button and its hint through an explanation to success or failure. The wording separates what can
 * be loaded again from what stays, so it has to match what the clearing code really removes.
 */
import { UNKNOWN } from '../phrases'
import type { Words } from '../words'

/**
 * The MB and GB entries are bare units without a placeholder, so the number must be joined to them
 * outside this table. Sizes under one megabyte have a full phrase instead: 0.4 MB is meant to read
 * “Under 1 MB”, not a rounded 0. The clear hint, the clear body and the keeps line all describe
 * the same promise: pictures, played voice notes and app files go, while chats, settings and
 * profile stay. Change them together whenever the set of deleted data changes. The failure text
 * says “wasn’t fully cleared” because part of the cache may be gone already.
 */
export const storage = {
  'storage.data': { fa: 'مصرف اینترنت', en: 'Mobile data' },
  'storage.autoplay': { fa: 'پخش خودکار ویدیو', en: 'Autoplay videos' },
  'storage.autoplay.hint': { fa: 'خاموش یعنی مصرف کمتر', en: 'Off uses less data' },
  'storage.space': { fa: 'فضای گوشی', en: 'Space on this phone' },
  'storage.used': { fa: 'فضای کیورا', en: 'Used by Kivora' },
  'storage.used.hint': { fa: 'عکس‌ها، صداها و پیام‌ها', en: 'Pictures, sounds and messages' },
  'storage.unknown': UNKNOWN,
  'storage.tiny': { fa: 'کمتر از ۱ مگابایت', en: 'Under 1 MB' },
  'storage.mb': { fa: 'مگابایت', en: 'MB' },
  'storage.gb': { fa: 'گیگابایت', en: 'GB' },
  'storage.clear': { fa: 'خالی کردن حافظهٔ موقت', en: 'Clear the cache' },
  'storage.clear.hint': {
    fa: 'عکس‌ها، پیام‌های صوتی و فایل‌های برنامه که دوباره دریافت می‌شوند',
    en: 'Pictures, voice notes and files of the app that can be loaded again',
  },
  'storage.clear.body': {
    fa: 'عکس‌ها، پیام‌های صوتی شنیده‌شده و فایل‌های برنامه پاک می‌شوند و هر وقت لازم شد، دوباره می‌آیند. گفتگوها و تنظیمات سر جایشان می‌مانند.',
    en: 'Pictures, played voice notes and files of the app go, and load again when you need them. Your chats and settings stay.',
  },
  'storage.clear.do': { fa: 'خالی کردن', en: 'Clear' },
  'storage.clear.failed': {
    fa: 'حافظهٔ موقت کامل خالی نشد. کمی بعد دوباره امتحان کنید.',
    en: 'The cache wasn’t fully cleared. Try again in a moment.',
  },
  'storage.cleared': { fa: 'حافظهٔ موقت خالی شد', en: 'Cache cleared' },
  'storage.keeps': { fa: 'پیام‌ها و پروفایلتان با این کار پاک نمی‌شود.', en: 'This doesn’t delete your messages or profile.' },
} satisfies Words<'storage'>
