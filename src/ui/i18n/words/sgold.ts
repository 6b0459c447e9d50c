import type { Words } from '../words'

export const sgold = {
  'sgold.perk.viewers': { fa: 'بازدیدکنندگان پروفایل', en: 'Who viewed you' },
  'sgold.perk.cards': { fa: 'کارت نامحدود', en: 'Unlimited cards' },
  'sgold.perk.city': { fa: 'هر شهری', en: 'Any city' },
  'sgold.perk.filters': { fa: 'همهٔ فیلترها', en: 'Every filter' },
  'sgold.perk.messages': { fa: 'پیام نامحدود', en: 'Unlimited messages' },
  'sgold.perk.support': { fa: 'پشتیبانی سریع‌تر', en: 'Faster support' },
} satisfies Words<'sgold'>
