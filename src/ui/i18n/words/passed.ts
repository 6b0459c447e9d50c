/*
 * Texts for the people someone passed on, in an open and a locked form. The `.locked` keys point
 * to Gold, while `passed.lead` says that the profiles still open.
 */
import { SEE_GOLD } from '../phrases'
import type { Words } from '../words'

/**
 * In the hints and leads, `{n}` is how many people were passed on, and picks the English noun: 1
 * gives "You passed on 1 person", 4 gives "You passed on 4 people". In `passed.foot` it is how
 * many of the latest stay on the phone, so the two numbers can differ.
 */
export const passed = {
  'passed.title': { fa: 'ردشده‌ها', en: 'People you passed on' },
  'passed.row.hint': { fa: '{n} نفر؛ شاید نظرتان عوض شود', en: '{n|person|people}. Changed your mind?' },
  'passed.row.hint.locked': { fa: '{n} نفر؛ با طلایی ببینیدشان', en: '{n|person|people}. See them with Gold.' },
  'passed.lead': {
    fa: '{n} نفر را رد کرده‌اید. پروفایلشان هنوز باز می‌شود.',
    en: 'You passed on {n|person|people}. Their profiles still open.',
  },
  'passed.lead.locked': {
    fa: '{n} نفر را رد کرده‌اید. عضوهای طلایی دوباره می‌بینندشان.',
    en: 'You passed on {n|person|people}. Gold members can see them again.',
  },
  'passed.none': { fa: 'کسی را رد نکرده‌اید', en: 'You haven’t passed on anyone' },
  'passed.none.sub': { fa: 'هر کس را در «اطراف» رد کنید، اینجا می‌آید.', en: 'Whoever you pass on in Around shows up here.' },
  'passed.locked.title': { fa: 'یک نگاه دوباره با طلایی', en: 'A second look, with Gold' },
  'passed.locked.body': {
    fa: 'عضوهای طلایی نام و عکس ردشده‌ها را می‌بینند و پروفایلشان را باز می‌کنند.',
    en: 'Gold members see the names and photos of people they passed on, and can open their profiles.',
  },
  'passed.locked.cta': SEE_GOLD,
  'passed.foot': { fa: '{n} نفر آخر روی همین گوشی می‌مانند.', en: 'The last {n} people stay on this phone.' },
} satisfies Words<'passed'>
