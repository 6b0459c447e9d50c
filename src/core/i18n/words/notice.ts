/*
 * Words the notice cards that appear in conversations, along with the acknowledgement and the
 * exchange that follows a warning. Each dotted key leads to one Persian and one English text, so
 * code chooses the key by situation and the language afterwards. The two imported phrases are
 * complete entries of the same kind, which lets a button share its wording with other screens.
 */
import { OPEN, VIEW_PROFILE } from '../phrases'
import type { Words } from '../words'

/**
 * The server refers to some of these keys by name, so renaming one can compile here and still
 * leave cards pointing at nothing. A key ending in .line is the sentence under the title with the
 * same stem, so the two should change together. The reply states run from open to either upheld or
 * rejected, and only the rejected text says that the warning stays.
 */
export const notice = {
  // Named by the server, in the cards that it writes into conversations.
  'notice.gold.bought': { fa: 'عضو طلایی شدید!', en: 'Welcome to Gold!' },
  'notice.gold.bought.line': { fa: 'ببینید طلایی چه امکاناتی دارد.', en: 'See what comes with it.' },
  'notice.gold.ending': { fa: 'یادآوری تمدید طلایی', en: 'A reminder to renew Gold' },
  'notice.gold.ending.line': { fa: 'با تمدید، چیزی را از دست نمی‌دهید.', en: 'Renew, and you keep everything that comes with it.' },
  'notice.gift.gold': { fa: 'طلایی هدیه گرفتید!', en: 'You got Gold as a gift!' },
  'notice.gift.gold.line': { fa: 'از همان لحظه فعال شد، با همهٔ امکاناتش.', en: 'It started at once, with everything that comes with it.' },
  'notice.verify.done': { fa: 'عکستان تأیید شد', en: 'Your photo has been verified' },
  'notice.verify.done.line': { fa: 'تیک قرمز کنار نامتان آمد.', en: 'You got the red tick next to your name.' },
  'notice.release.title': { fa: 'نسخهٔ تازهٔ کیورا آمد', en: 'A new version of Kivora is out' },
  'notice.release.line': { fa: 'ببینید چه چیزهایی تازه است.', en: 'See what’s new.' },
  'notice.act.seeGold': { fa: 'دیدن طلایی', en: 'See Gold' },
  'notice.act.seeProfile': VIEW_PROFILE,
  'notice.act.open': OPEN,
  'notice.act.whatsNew': { fa: 'تازه‌ها', en: 'What’s new' },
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
