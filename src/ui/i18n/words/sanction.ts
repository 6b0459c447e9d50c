import type { Words } from '../words'

export const sanction = {
  'sanction.reason.harass': { fa: 'توهین یا آزار', en: 'Insults or harassment' },
  'sanction.reason.nudity': { fa: 'محتوای برهنه یا جنسی', en: 'Nude or sexual content' },
  'sanction.reason.spam': { fa: 'هرزنامه یا تبلیغ', en: 'Spam or advertising' },
  'sanction.reason.scam': { fa: 'کلاهبرداری', en: 'Fraud' },
  'sanction.reason.fake': { fa: 'هویت جعلی', en: 'Fake identity' },
  'sanction.reason.underage': { fa: 'سن کمتر از حد مجاز', en: 'Below the minimum age' },
  'sanction.reason.words': { fa: 'کلمات نامناسب', en: 'Improper words' },
  'sanction.reason.threat': { fa: 'تهدید', en: 'Threats' },
  'sanction.reason.child': { fa: 'محتوای مربوط به کودکان', en: 'Content involving children' },
  'sanction.reason.other': { fa: 'رعایت نکردن قوانین کیورا', en: "Breaking Kivora's rules" },
  'sanction.reason.politics': { fa: 'محتوای سیاسی', en: 'Political content' },
  'sanction.appeal.upheld': { fa: 'اعتراض شما پذیرفته شد.', en: 'Your appeal was accepted.' },
  'sanction.appeal.rejected': { fa: 'اعتراض شما بررسی شد و پذیرفته نشد.', en: 'Your appeal was reviewed and not accepted.' },
} satisfies Words<'sanction'>
