import { BACK, CANCEL, CLEAR, CLOSE, COPIED, ONLINE, SETTINGS, SOON, TRY_AGAIN } from '../phrases'
import type { Words } from '../words'

export const common = {
  'common.settings': SETTINGS,
  'common.atLeast': { fa: 'دست‌کم {n} حرف بنویسید', en: 'Write at least {n|character|characters}' },
  'common.digits': { fa: '{n} رقم', en: '{n|digit|digits}' },
  'common.close': CLOSE,
  'common.back': BACK,
  'common.cancel': CANCEL,
  'common.clear': CLEAR,
  'common.retry': TRY_AGAIN,
  // Shown if the code of a screen, tab or layer fails or can't be loaded.
  'common.broken': { fa: 'این بخش باز نشد', en: 'This part didn’t open' },
  'common.loading': { fa: 'در حال بارگذاری', en: 'Loading' },
  'common.online': ONLINE,
  'common.copied': COPIED,
  'common.more': { fa: 'نمایش بیشتر', en: 'Show more' },
  'common.people': { fa: '{n} نفر', en: '{n|person|people}' },
  // Shown below the message that a search has no results.
  'common.otherWord': { fa: 'با کلمهٔ دیگری امتحان کنید.', en: 'Try another word.' },
  'common.soon': SOON,
} satisfies Words<'common'>
