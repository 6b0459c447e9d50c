/*
 * Words like counts and the line naming who liked something.
 */
import type { Words } from '../words'

/**
 * In rowMore, n leaves out whoever is named: five likes with one name give n = 4.
 */
export const likers = {
  'likers.word': { fa: '{n} لایک', en: '{n|like|likes}' },
  'likers.none': { fa: 'هنوز لایکی برای نمایش نیست', en: 'No likes to show yet' },
  'likers.rowOne': { fa: '{who} لایک کرد', en: '{who} liked this' },
  'likers.rowMore': { fa: '{who} و {n} نفر دیگر لایک کردند', en: '{who} and {n} more liked this' },
} satisfies Words<'likers'>
