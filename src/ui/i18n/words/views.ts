import type { Words } from '../words'

export const views = {
  // The notice that comes while somebody looks at the profile.
  'views.live.title': { fa: 'یک نفر پروفایلتان را دید', en: 'Someone viewed your profile' },
  'views.live.named': { fa: '{name} پروفایلتان را دید', en: '{name} viewed your profile' },
  'views.live.body': { fa: 'همین حالا', en: 'Just now' },
  'views.live.cta': { fa: 'ببینید چه کسی بود', en: 'See who it was' },
  'views.live.cta.named': { fa: 'بازدیدها', en: 'Views' },
} satisfies Words<'views'>
