import type { Words } from '../words'

export const level = {
  'level.tier.emerald': { fa: 'زمرد', en: 'Emerald' },
  'level.tier.turquoise': { fa: 'فیروزه', en: 'Turquoise' },
  'level.tier.lapis': { fa: 'لاجورد', en: 'Lapis' },
  'level.tier.amethyst': { fa: 'آمتیست', en: 'Amethyst' },
  'level.tier.rose': { fa: 'کوارتز صورتی', en: 'Rose quartz' },
  'level.tier.agate': { fa: 'عقیق', en: 'Agate' },
  'level.tier.gold': { fa: 'طلا', en: 'Gold' },
  'level.tier.ruby': { fa: 'یاقوت', en: 'Ruby' },
  'level.tier.galaxy': { fa: 'کهکشان', en: 'Galaxy' },
  'level.stone.next': { fa: 'سنگ بعدی، {name}، از سطح {n}', en: 'Next tier, {name}, from level {n}' },
} satisfies Words<'level'>
