/*
 * Holds the Persian and English texts for a badge the user has just earned and for stepping
 * through several new ones.
 */
import { NEXT, SEE_ALL } from '../phrases'
import type { Words } from '../words'

/**
 * `badge.new.one` has no {n}, so it fits a single badge only; with 3, `badge.new.many` reads “3
 * new badges”.
 */
export const badge = {
  'badge.won': { fa: 'نشان {name} را گرفتید', en: 'You earned the {name} badge' },
  'badge.new.one': { fa: 'یک نشان تازه', en: 'A new badge' },
  'badge.new.many': { fa: '{n} نشان تازه', en: '{n|new badge|new badges}' },
  'badge.new.next': NEXT,
  'badge.new.done': { fa: 'عالی', en: 'Nice' },
  'badge.new.skip': SEE_ALL,
  'badge.new.count': { fa: '{a} از {b}', en: '{a} of {b}' },
  'badge.new.all': { fa: 'مجموعهٔ شما', en: 'Your collection' },
} satisfies Words<'badge'>
