import { NEW } from '../phrases'
import type { Words } from '../words'

export const views = {
  // The notice about a new view of the user's profile.
  'views.live.title': { fa: 'یک نفر پروفایلتان را دید', en: 'Someone viewed your profile' },
  'views.live.named': { fa: '{name} پروفایلتان را دید', en: '{name} viewed your profile' },
  'views.live.body': { fa: 'همین حالا', en: 'Just now' },
  'views.live.cta': { fa: 'دیدن بازدیدها', en: 'See your views' },
  'views.live.cta.named': { fa: 'بازدیدها', en: 'Views' },
  'views.title': { fa: 'بازدیدهای پست', en: 'Post views' },
  'views.total': { fa: 'کل بازدید', en: 'All views' },
  'views.fresh': NEW,
  'views.who': { fa: 'بازدیدکنندگان', en: 'Who viewed it' },
  'views.locked': {
    fa: 'با عضویت طلایی می‌بینید چه کسانی پست شما را دیده‌اند، جز بازدیدهای ناشناس.',
    en: 'With Gold you can see who viewed your post, unless they browse invisibly.',
  },
  'views.none': { fa: 'هنوز بازدیدی برای نمایش نیست', en: 'No views to show yet' },
  'views.unnamed': { fa: 'نام این بازدیدکننده‌ها را نمی‌توانیم نشان دهیم', en: 'We can’t show who these viewers are' },
  'views.onlyYou': { fa: 'هنوز بازدیدکنندهٔ دیگری برای نمایش نیست', en: 'No other viewers to show yet' },
} satisfies Words<'views'>
