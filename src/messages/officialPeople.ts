import type { Bilingual } from '#/core/i18n/locale'
import { pick } from '#/core/i18n/translate'
import { EMPTY_PERSON, type Person } from '#/people/person'

const APP_ICON = '/icons/icon-192.png'

/** The sender in the app's own channel. */
const OFFICIAL: Person = {
  ...EMPTY_PERSON,
  id: 0,
  seal: 'account',
  cityId: undefined,
  photos: [APP_ICON],
  fallback: APP_ICON,
  education: 'bachelor',
  languages: ['fa', 'en'],
}
const OFFICIAL_NAME: Bilingual = { fa: 'کیورا', en: 'Kivora' }

/** The sender of support's replies. */
const SUPPORT: Person = { ...OFFICIAL, id: -1, seal: 'admin', lastSeenMin: 4 }
const SUPPORT_NAME: Bilingual = { fa: 'پشتیبانی کیورا', en: 'Kivora Support' }

export const officialPerson = (): Person => ({ ...OFFICIAL, name: pick(OFFICIAL_NAME) })
export const supportPerson = (): Person => ({ ...SUPPORT, name: pick(SUPPORT_NAME) })

/** The server and stored conversations have the built-in names in one language only. Other names stay as they are. */
export function officialName(name: string): string {
  const known = [OFFICIAL_NAME, SUPPORT_NAME].find(({ fa, en }) => name === fa || name === en)
  return known ? pick(known) : name
}
