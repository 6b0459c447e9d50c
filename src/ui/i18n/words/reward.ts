import type { Words } from '../words'

export const reward = {
  'reward.minutes': { fa: '{n} دقیقه', en: '{n} min' },
  'reward.days': { fa: '{n} روز', en: '{n|day|days}' },
  'reward.promo': { fa: 'کد تخفیف', en: 'Discount code' },
  'reward.box': { fa: 'صندوق', en: 'Chest' },
  'reward.goldDays': { fa: '{n} روز طلایی', en: '{n|day|days} of Gold' },
  'reward.unit.coin': { fa: '{n} سکه', en: '{n|coin|coins}' },
  'reward.unit.gem': { fa: '{n} الماس', en: '{n|gem|gems}' },
  'reward.wallet': { fa: 'باز کردن کیف پول', en: 'Open wallet' },
} satisfies Words<'reward'>
