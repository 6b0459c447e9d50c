/*
 * Supplies the Persian and English texts under the `around.` prefix: labels such as photo verified
 * and online, and the explanation of the map. `satisfies` checks the entries while the exact keys
 * stay known to the type checker.
 */
import type { Words } from '../words'

export const around = {
  'around.photoVerified': { fa: 'عکس تأییدشده', en: 'Photo verified' },
  'around.unknownDistance': { fa: 'فاصلهٔ نامشخص', en: 'Distance unknown' },
  'around.youAreHere': { fa: 'موقعیت شما', en: 'Your location' },
  'around.approx': { fa: 'موقعیت تقریبی', en: 'Approximate area' },
  'around.mapInfo.title': { fa: 'نقشهٔ کیورا', en: 'The Kivora map' },
  'around.mapInfo.body': {
    fa: 'آدم‌های اطراف روی نقشه‌اند و با ورق زدن کارت‌ها به دیگران می‌رسید. هر موقعیت تقریبی است و جای دقیق هیچ‌کس دیده نمی‌شود.',
    en: 'People nearby are shown on the map, and you can move through their cards to see more. Every location is approximate, so nobody’s exact spot is shown.',
  },
  'around.match': { fa: 'هم‌سلیقه', en: 'in tune' },
  'around.online': { fa: 'آنلاین', en: 'Online' },
} satisfies Words<'around'>
