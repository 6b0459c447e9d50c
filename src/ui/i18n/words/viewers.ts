import type { Words } from '../words'

export const viewers = {
  'viewers.times': { fa: '{n} بار', en: '{n}×' },
} satisfies Words<'viewers'>
