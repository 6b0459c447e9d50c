/*
 * Gives short captions for a star gift and the time it has left.
 */
import type { Words } from '../words'

export const rail = {
  'rail.say.star': { fa: 'هدیهٔ ستاره', en: 'Star gift' },
  'rail.say.left': { fa: 'تا {span} دیگر', en: 'For another {span}' },
  'rail.say.last': { fa: '{n} دقیقهٔ آخر', en: 'Last {n} min' },
} satisfies Words<'rail'>
