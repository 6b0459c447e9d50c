/*
 * Texts for inviting friends with a code: the headings, the message to send and the names of the
 * rewards. Counted rewards pick the English noun by number: `n` = 1 gives "1 day of Gold", 3 gives
 * "3 days of Gold". The chest, the frame and the badge take no number. `invite.text` ends in a
 * colon in both languages, so something has to follow it.
 */
import type { Words } from '../words'

export const invite = {
  'invite.title': { fa: 'دوستانتان را دعوت کنید', en: 'Invite your friends' },
  'invite.sub.upTo': { fa: 'تا', en: 'Up to' },
  'invite.sub.endless': { fa: 'هر چند نفر که بخواهید', en: 'invite as many as you like' },
  'invite.sub.n': { fa: '{n} نفر با کد شما آمدند', en: '{n} joined with your code' },
  'invite.text': {
    fa: 'بیا آدم‌های دور و برت را در کیورا پیدا کن. با کد من، هر دو الماس می‌گیریم:',
    en: 'Come find the people around you on Kivora. Use my code and we both get diamonds:',
  },
  'invite.reward.diamond': { fa: '{n} الماس', en: '{n|gem|gems}' },
  'invite.reward.coin': { fa: '{n} سکه', en: '{n|coin|coins}' },
  'invite.reward.gold': { fa: '{n} روز طلایی', en: '{n|day|days} of Gold' },
  'invite.reward.boost': { fa: '{n} ساعت ستاره شدن', en: '{n}h of Boost' },
  'invite.reward.box': { fa: 'یک صندوق طلایی', en: 'A gold chest' },
  'invite.reward.frame': { fa: 'قاب ویژهٔ کارت', en: 'Exclusive card frame' },
  'invite.reward.badge': { fa: 'نشانی فقط برای همین', en: 'Its own badge' },
} satisfies Words<'invite'>
