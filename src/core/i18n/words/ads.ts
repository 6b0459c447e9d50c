/*
 * Contains the texts around advertising: the label that marks an ad, the promotions, the videos
 * that earn a reward, and the offer of a membership with fewer ads. The rewarded texts follow the
 * course of a video, from the announcement and loading to the reward, or to one of the cases
 * without one. The button texts of the membership offer come from phrases.
 */
import { LATER, SEE_GOLD } from '../phrases'
import type { Words } from '../words'

/**
 * The three cases without a reward differ in what the user can do: `left` means that the video was
 * stopped early and can be played again, `none` that no video is available for now, and `spent`
 * that the limit is reached and nothing was credited. Swapping them would promise a reward that
 * doesn't come. In 'ads.rest.held', 1 gives 'That ad took 1 second of your time.' and 5 gives '5
 * seconds'; the Persian text uses the number alone.
 */
export const ads = {
  'ads.label': { fa: 'تبلیغ', en: 'Ad' },
  'ads.promo.fendra.title': { fa: 'فندرا، سایت‌ساز هوشمند', en: 'Fendra, the AI website builder' },
  'ads.promo.fendra.body': {
    fa: 'سایت کسب‌وکار، فروشگاه یا رزومه، فقط با یک جمله',
    en: 'A business site, a shop or a résumé, from one sentence',
  },
  'ads.promo.fendra.cta': { fa: 'سایتتان را بسازید', en: 'Build a site' },
  'ads.deck.fendra.brand': { fa: 'فندرا · سایت‌ساز هوشمند', en: 'Fendra · AI website builder' },
  'ads.deck.fendra.title': { fa: 'یک جمله بگویید، سایتتان آماده است.', en: 'One sentence. Your own website.' },
  'ads.dock.fendra.title': { fa: 'فندرا؛ با یک جمله سایت بسازید', en: 'Fendra — a website from one sentence' },
  'ads.house.invite.bar': { fa: 'دوستانتان را دعوت کنید و جایزه بگیرید', en: 'Invite friends and earn rewards' },

  'ads.rewarded.preroll': { fa: 'جایزه، در پایان ویدیو', en: 'Your reward comes at the end' },
  'ads.rewarded.loading': { fa: 'ویدیو دارد آماده می‌شود', en: 'Getting the video ready' },
  'ads.rewarded.done': { fa: 'جایزه گرفته شد', en: 'Reward received' },
  'ads.rewarded.left.title': { fa: 'جایزه هنوز اینجاست', en: 'Your reward’s still here' },
  'ads.rewarded.left.body': {
    fa: 'ویدیو را که تا آخر ببینید، مال شماست. برای پخش دوباره بزنید.',
    en: 'Watch to the end and it’s yours. Tap to play again.',
  },
  'ads.rewarded.none.title': { fa: 'الان ویدیویی نیست', en: 'No video right now' },
  'ads.rewarded.none.body': { fa: 'کمی بعد دوباره امتحان کنید.', en: 'Try again in a little while.' },
  'ads.rewarded.spent.title': { fa: 'سقف این بخش پر شده', en: 'That’s all for now' },
  'ads.rewarded.spent.body': {
    fa: 'این بار جایزه‌ای ثبت نشد. وقت دیگری دوباره سر بزنید.',
    en: 'No reward this time. Come back another time.',
  },

  'ads.rest.title': { fa: 'با طلایی، تبلیغ کمتر', en: 'Fewer ads with Gold' },
  'ads.rest.held': { fa: 'این تبلیغ {n} ثانیه از وقتتان را گرفت.', en: 'That ad took {n|second|seconds} of your time.' },
  'ads.rest.body': {
    fa: 'عضوهای طلایی وقتی از بازی بیرون می‌آیند، تبلیغ نمی‌بینند.',
    en: 'Gold members don’t see an ad when they leave a game.',
  },
  'ads.rest.cta': SEE_GOLD,
  'ads.rest.later': LATER,
} satisfies Words<'ads'>
