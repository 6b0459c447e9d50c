/*
 * Words the report sheet, from choosing a reason and adding details to the confirmation. There are
 * separate endings for a report, a block, and both at once. The thanks also differ: .body speaks
 * of taking something down, .person of looking into an account.
 */
import { INSULTS_OR_HARASSMENT } from '../phrases'
import type { Words } from '../words'

/**
 * {name} occurs in the promise of secrecy, the block button and the text after blocking. Without a
 * name, report.somebody goes in, which gives "Block this person". Its English is in lower case
 * because {name} never opens one of these sentences; a new sentence that starts with it would need
 * a capital.
 */
export const report = {
  'report.title': { fa: 'چه مشکلی هست؟', en: 'What’s wrong?' },
  'report.body': { fa: 'به {name} نمی‌گوییم چه کسی گزارش داده است.', en: 'We won’t tell {name} who reported it.' },
  // Replaces a missing name in these sentences.
  'report.somebody': { fa: 'این شخص', en: 'this person' },
  'report.nudity': { fa: 'برهنگی یا محتوای جنسی', en: 'Nudity or sexual content' },
  'report.violence': { fa: 'خشونت', en: 'Violence' },
  'report.harass': INSULTS_OR_HARASSMENT,
  'report.scam': { fa: 'کلاهبرداری', en: 'Fraud' },
  'report.fake': { fa: 'هویت جعلی', en: 'Fake identity' },
  'report.other': { fa: 'چیز دیگر', en: 'Something else' },
  'report.detail': { fa: 'توضیح بیشتر', en: 'More details' },
  'report.detail.need': { fa: 'بنویسید چه شده…', en: 'Tell us what happened…' },
  'report.send': { fa: 'ارسال گزارش', en: 'Send report' },
  'report.less': { fa: 'پنهان کردن این پست', en: 'Hide this post' },
  'report.block': { fa: 'مسدود کردن {name}', en: 'Block {name}' },
  'report.note': { fa: 'هر گزارش را یک نفر می‌خواند، معمولاً تا چند ساعت دیگر.', en: 'A person reads every report, usually within hours.' },
  'report.done': { fa: 'گزارش ثبت شد', en: 'Report recorded' },
  'report.done.body': {
    fa: 'ممنون که خبر دادید. اگر خلاف قوانین باشد، آن را برمی‌داریم.',
    en: 'Thanks for telling us. If it breaks the rules, we’ll take it down.',
  },
  'report.done.person': {
    fa: 'ممنون که خبر دادید. این حساب را بررسی می‌کنیم.',
    en: 'Thanks for telling us. We’ll look into this account.',
  },
  'report.blocked': { fa: 'مسدود شد', en: 'Blocked' },
  'report.both': { fa: 'مسدود و گزارش شد', en: 'Blocked and reported' },
  'report.blocked.body': {
    fa: 'دیگر کارت و پست‌های {name} را نمی‌بینید و پیامی از او نمی‌گیرید.',
    en: 'You won’t see {name}’s card or posts any more, or get messages from them.',
  },
} satisfies Words<'report'>
