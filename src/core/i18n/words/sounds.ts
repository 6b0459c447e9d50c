/*
 * Supplies the Persian and English wording for browsing, searching, making and reusing sounds in
 * posts. The texts follow the user's path: find a sound in one of the lists or by search, play it,
 * then post with it, or make a new one by recording or from a file. A last group covers the
 * recorder, from start and stop to the ways in which the microphone can fail. Play, pause and the
 * app's name come from the shared phrases.
 */
import { KIVORA, PAUSE, PLAY_SOUND } from '../phrases'
import type { Words } from '../words'

/**
 * The four microphone failures are kept apart because each leaves the user something different to
 * do: denied explains that access is needed, blocked sends them to the phone's settings,
 * unavailable invites another try, and unsupported offers no way on. Showing the wrong one would
 * send people to a setting that doesn't help. The 30-second limit is typed into the record hint in
 * both languages, with Persian digits in one, so a new limit means editing both. In the English
 * use count, the placeholder carries a singular and a plural: 1 takes “post”, 4 takes “posts”.
 * Persian needs one form, since its nouns stay singular after a number.
 */
export const sounds = {
  'sounds.title': { fa: 'صداها', en: 'Sounds' },
  'sounds.search': { fa: 'جستجوی صدا یا سازنده‌اش', en: 'Search a sound or its maker' },
  'sounds.play': PLAY_SOUND,
  'sounds.pause': PAUSE,
  'sounds.byApp': KIVORA,
  'sounds.uses': { fa: '{n} پست شما', en: '{n|post|posts} of yours' },
  'sounds.mine': { fa: 'صداهای من', en: 'My sounds' },
  'sounds.mineEmpty': { fa: 'صدایی از شما اینجا نیست', en: 'No sounds of yours here' },
  'sounds.trending': { fa: 'در پست‌ها', en: 'Used in posts' },
  'sounds.originals': { fa: 'ساختهٔ کیورا', en: 'Made by Kivora' },
  'sounds.results': { fa: 'نتیجه‌ها', en: 'Results' },
  'sounds.noResults': { fa: 'صدایی پیدا نشد', en: 'No sounds found' },
  'sounds.make.record': { fa: 'ضبط صدا', en: 'Record' },
  'sounds.make.recordHint': { fa: 'با میکروفون، تا ۳۰ ثانیه', en: 'With the microphone, up to 30 seconds' },
  'sounds.make.file': { fa: 'از فایل', en: 'From a file' },
  'sounds.make.fileHint': { fa: 'یک فایل صوتی', en: 'An audio file' },
  'sounds.gone': { fa: 'این صدا در دسترس نیست', en: 'This sound isn’t available' },
  'sounds.useIt': { fa: 'پست با این صدا', en: 'Post with this sound' },
  'sounds.record.title': { fa: 'ضبط صدا', en: 'Record a sound' },
  'sounds.record.start': { fa: 'شروع ضبط', en: 'Start recording' },
  'sounds.record.stop': { fa: 'پایان ضبط', en: 'Stop recording' },
  'sounds.record.preview': { fa: 'گوش دادن', en: 'Listen' },
  'sounds.record.defaultTitle': { fa: 'صدای من', en: 'My sound' },
  'sounds.record.denied': { fa: 'برای ضبط، به میکروفون دسترسی لازم است.', en: 'Recording needs microphone access.' },
  'sounds.record.blocked': {
    fa: 'دسترسی به میکروفون بسته است. از تنظیمات گوشی بازش کنید.',
    en: 'Microphone access is blocked. Turn it on in your phone’s settings.',
  },
  'sounds.record.unavailable': {
    fa: 'میکروفون باز نشد. یک بار دیگر امتحان کنید.',
    en: 'The microphone didn’t open. Please try again.',
  },
  'sounds.record.unsupported': { fa: 'این دستگاه ضبط صدا را پشتیبانی نمی‌کند.', en: 'This device can’t record sound.' },
} satisfies Words<'sounds'>
