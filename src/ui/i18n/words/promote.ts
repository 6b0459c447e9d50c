import type { Words } from '../words'

export const promote = {
  'promote.span.day': { fa: '{n} روز', en: '{n} d' },
  'promote.span.dayHour': { fa: '{d} روز و {h} ساعت', en: '{d} d {h} h' },
  'promote.span.hour': { fa: '{n} ساعت', en: '{n} h' },
  'promote.span.hourMin': { fa: '{h} ساعت و {m} دقیقه', en: '{h} h {m} min' },
  'promote.span.min': { fa: '{n} دقیقه', en: '{n} min' },
  'promote.until': { fa: 'تا {w}', en: 'until {w}' },
  'promote.when.today': { fa: 'امروز ساعت {c}', en: '{c} today' },
  'promote.when.tomorrow': { fa: 'فردا ساعت {c}', en: '{c} tomorrow' },
} satisfies Words<'promote'>
