import { EMPTY_PERSON, type Person } from '#/people/person'

const APP_ICON = '/icons/icon-192.png'

/** The sender in the app's own channel. */
export const OFFICIAL_PERSON: Person = {
  ...EMPTY_PERSON,
  id: 0,
  name: { fa: 'کیورا', en: 'Kivora' },
  seal: 'account',
  cityId: undefined,
  photos: [APP_ICON],
  fallback: APP_ICON,
  education: 'bachelor',
  languages: ['fa', 'en'],
}

/** The sender of support's replies. */
export const SUPPORT_PERSON: Person = {
  ...OFFICIAL_PERSON,
  id: -1,
  name: { fa: 'پشتیبانی کیورا', en: 'Kivora Support' },
  seal: 'admin',
  lastSeenMin: 4,
}
