import type { Words } from '../words'

export const passed = {
  'passed.title': { fa: 'ردشده‌ها', en: 'People you passed on' },
  'passed.row.hint': { fa: '{n} نفر؛ شاید نظرتان عوض شود', en: '{n} in all. You may think again.' },
  'passed.row.hint.locked': { fa: '{n} نفر؛ با طلایی ببینیدشان', en: '{n} in all. Gold shows them.' },
  'passed.lead': {
    fa: '{n} نفر را رد کرده‌اید. پروفایلشان هنوز باز می‌شود.',
    en: 'People you passed on: {n}. Their profiles still open.',
  },
  'passed.lead.locked': {
    fa: '{n} نفر را رد کرده‌اید. اعضای طلایی دوباره می‌بینندشان.',
    en: 'People you passed on: {n}. Gold members can see them again.',
  },
  'passed.none': { fa: 'کسی را رد نکرده‌اید', en: 'You haven’t passed on anyone' },
  'passed.none.sub': { fa: 'هر کس را در «اطراف» رد کنید، اینجا می‌آید.', en: 'Whoever you pass on in Around shows up here.' },
  'passed.locked.title': { fa: 'یک نگاه دوباره با طلایی', en: 'A second look, with Gold' },
  'passed.locked.body': {
    fa: 'اعضای طلایی اسم و عکس ردشده‌ها را می‌بینند و پروفایلشان را باز می‌کنند.',
    en: 'Gold members see the names and photos of people they passed on, and can open their profiles.',
  },
  'passed.locked.cta': { fa: 'دیدن طلایی', en: 'See Gold' },
  'passed.foot': { fa: '{n} نفر آخر روی همین گوشی می‌مانند.', en: 'The last {n} people stay on this phone.' },
} satisfies Words<'passed'>
