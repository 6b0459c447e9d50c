/*
 * Words a reminder near the end of a weekly prize period.
 */
import { PLAY } from '../phrases'
import type { Words } from '../words'

/**
 * English needs both forms here: 1 gives “About 1 win”, 3 gives “About 3 wins”.
 */
export const lastCall = {
  'lastCall.title': { fa: 'حدود {n} برد تا جایزه‌های اصلی این هفته', en: 'About {n|win|wins} from this week’s main prizes' },
  'lastCall.left': { fa: '{n} دقیقه تا پایان دوره', en: '{n|minute|minutes} until the period ends' },
  'lastCall.play': PLAY,
} satisfies Words<'lastCall'>
