import { TODAY } from '../phrases'
import type { Words } from '../words'

export const viewers = {
  'viewers.times': { fa: '{n} بار', en: '{n}×' },
  'viewers.scope.today': TODAY,
  'viewers.scope.all': { fa: 'در کل', en: 'All time' },
} satisfies Words<'viewers'>
