/*
 * Holds the title for completing a profile, in both languages.
 */
import type { Words } from '../words'

export const complete = {
  'complete.title': { fa: 'تکمیل پروفایل', en: 'Complete your profile' },
} satisfies Words<'complete'>
