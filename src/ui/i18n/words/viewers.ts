import type { Words } from '../words'

export const viewers = {
  'viewers.times': { fa: '{n} بار', en: '{n}×' },
  'viewers.scope.today': { fa: 'امروز', en: 'Today' },
  'viewers.scope.all': { fa: 'در کل', en: 'All time' },
} satisfies Words<'viewers'>
