import type { Words } from '../words'

export const me = {
  'me.guest.name': { fa: 'مهمان', en: 'Guest' },
} satisfies Words<'me'>
