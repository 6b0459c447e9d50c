import { MINUTES, MINUTES_AGO } from '../phrases'
import type { Words } from '../words'

export const time = {
  'time.ago.now': { fa: 'همین حالا', en: 'just now' },
  'time.ago.min': MINUTES_AGO,
  'time.ago.hour': { fa: '{n} ساعت پیش', en: '{n} h ago' },
  'time.ago.day': { fa: '{n} روز پیش', en: '{n} d ago' },
  'time.ago.long': { fa: 'خیلی وقت پیش', en: 'a long time ago' },
  'time.hours': { fa: '{n} ساعت', en: '{n} h' },
  'time.minutes': MINUTES,
} satisfies Words<'time'>
