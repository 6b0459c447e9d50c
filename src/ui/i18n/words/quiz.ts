import type { Words } from '../words'

export const quiz = {
  'quiz.win': { fa: 'بردید', en: 'You won' },
  'quiz.lose': { fa: 'باختید', en: 'You lost' },
  'quiz.draw': { fa: 'مساوی', en: 'Draw' },
  'quiz.error.bank': { fa: 'این بازی هنوز سؤالی ندارد', en: 'No questions for this game yet' },
  'quiz.error.offline': { fa: 'ارتباط برقرار نشد', en: 'Couldn’t connect' },
  'quiz.error.cup': { fa: 'اول در جام شرکت کنید', en: 'Enter the cup first' },
  'quiz.error.liveOnly': {
    fa: 'بازی‌ها زنده‌اند: دنبال حریف بگردید یا کسی را دعوت کنید',
    en: 'Matches are live only: join the queue or send an invitation',
  },
  'quiz.error.other': { fa: 'بازی شروع نشد', en: 'The match didn’t start' },
  'quiz.maxed': { fa: 'به بالاترین سطح رسیده‌اید', en: 'You have reached the top level' },
} satisfies Words<'quiz'>
