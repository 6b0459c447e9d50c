/*
 * Holds the heading for common questions, in both languages.
 */
import type { Words } from '../words'

export const faq = {
  'faq.title': { fa: 'پرسش‌های پرتکرار', en: 'Common questions' },
} satisfies Words<'faq'>
