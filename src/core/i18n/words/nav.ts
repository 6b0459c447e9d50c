/*
 * Names the app's main sections in a single entry.
 */
import type { Words } from '../words'

export const nav = {
  'nav.tabs': { fa: 'بخش‌های اصلی', en: 'Main sections' },
} satisfies Words<'nav'>
