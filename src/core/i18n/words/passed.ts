/*
 * Words the list of people someone has passed on, both for Gold members and for those who see it
 * locked. The list belongs to one phone, and the texts say so, since it doesn't follow the account
 * elsewhere.
 */
import { SEE_GOLD } from '../phrases'
import type { Words } from '../words'

/**
 * Keys with .locked stand in for their base text when Gold is missing. {n} is the number of people
 * in the hints and leads, but in the foot it is the limit that the phone remembers.
 */
export const passed = {
  'passed.title': { fa: 'ردشده‌ها', en: 'People you passed on' },
  'passed.row.hint': { fa: '{n} نفر؛ شاید نظرتان عوض شود', en: '{n|person|people}. Changed your mind?' },
  'passed.row.hint.locked': { fa: '{n} نفر؛ با طلایی ببینیدشان', en: '{n|person|people}. See them with Gold.' },
  'passed.lead': { fa: '{n} نفر؛ برای دیدن دوبارهٔ هر پروفایل، رویش بزنید.', en: '{n|person|people}. Tap one for another look.' },
  'passed.lead.locked': { fa: '{n} نفر؛ عضوهای طلایی دوباره می‌بینندشان.', en: '{n|person|people}. Gold members can see them again.' },
  'passed.none': { fa: 'هنوز کسی اینجا نیست', en: 'Nobody here yet' },
  'passed.none.sub': {
    fa: 'هر کس را با این گوشی در «اطراف» رد کنید، اینجا می‌آید.',
    en: 'Whoever you pass on in Around with this phone shows up here.',
  },
  'passed.locked.title': { fa: 'یک نگاه دوباره با طلایی', en: 'A second look, with Gold' },
  'passed.locked.body': {
    fa: 'عضوهای طلایی نام و عکس ردشده‌ها را می‌بینند و پروفایلشان را باز می‌کنند.',
    en: 'Gold members see the names and photos of people they passed on, and can open their profiles.',
  },
  'passed.locked.cta': SEE_GOLD,
  'passed.foot': { fa: 'این گوشی {n} نفر آخر را به یاد دارد.', en: 'This phone remembers the last {n} people.' },
} satisfies Words<'passed'>
