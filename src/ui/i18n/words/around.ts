import type { Words } from '../words'

export const around = {
  'around.unknownDistance': { fa: 'فاصلهٔ نامشخص', en: 'Distance unknown' },
} satisfies Words<'around'>
