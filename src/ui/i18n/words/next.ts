/*
 * Texts for upcoming games: the title, the state of being built and the mark of a vote given.
 */
import type { Words } from '../words'

export const next = {
  'next.title': { fa: 'بازی‌های در راه', en: 'Upcoming games' },
  'next.state.next': { fa: 'در دست ساخت', en: 'Being built' },
  'next.voted': { fa: 'رأی داده‌اید', en: 'Voted' },
} satisfies Words<'next'>
