/*
 * Texts for notices to a person: confirming that one was read, opening the post concerned, and
 * replying. A reply is open until it is upheld or rejected. Both words refer to the person's reply
 * and not to the warning: `upheld` means the reply was accepted, `rejected` that the warning
 * stays. Swapping them would announce the opposite result.
 */
import type { Words } from '../words'

export const notice = {
  'notice.ack': { fa: 'خواندم', en: 'I’ve read it' },
  'notice.acked': { fa: 'خوانده‌شده:', en: 'Read' },
  'notice.seeContent': { fa: 'دیدن پست', en: 'See the post' },
  'notice.rules': {
    fa: 'با رعایت قوانین، کیورا برای همه جای بهتری می‌ماند.',
    en: 'Keeping to the rules keeps Kivora a good place for everyone.',
  },
  'notice.reply': { fa: 'پاسخ دادن', en: 'Reply' },
  'notice.cleared': { fa: 'برداشته شد', en: 'Cleared' },
  'notice.reply.yours': { fa: 'پاسخ شما', en: 'Your reply' },
  'notice.reply.team': { fa: 'پاسخ تیم کیورا', en: 'The Kivora team’s answer' },
  'notice.reply.open': { fa: 'پاسختان رسید. در حال بررسی است.', en: 'We have your reply and are looking into it.' },
  'notice.reply.upheld': { fa: 'پاسختان پذیرفته شد.', en: 'Your reply was accepted.' },
  'notice.reply.rejected': { fa: 'پاسختان بررسی شد و اخطار می‌ماند.', en: 'Your reply was reviewed, and the warning stays.' },
} satisfies Words<'notice'>
