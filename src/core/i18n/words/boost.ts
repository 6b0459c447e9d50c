/*
 * Gives the title for becoming a star and the lengths of time, in a one-letter badge form and a
 * longer span form.
 */
import { MINUTES } from '../phrases'
import type { Words } from '../words'

/**
 * A span of 90 minutes fits `boost.span.hourMin` as h=1 and m=30: “1 hr 30 min”.
 */
export const boost = {
  'boost.title': { fa: 'ستاره شوید', en: 'Be a star' },
  'boost.badge.min': { fa: '{n}د', en: '{n}m' },
  'boost.badge.hour': { fa: '{n}س', en: '{n}h' },
  'boost.span.min': MINUTES,
  'boost.span.hour': { fa: '{n} ساعت', en: '{n} hr' },
  'boost.span.hourMin': { fa: '{h} ساعت و {m} دقیقه', en: '{h} hr {m} min' },
} satisfies Words<'boost'>
