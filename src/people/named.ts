import type { Bilingual } from '#/ui/i18n/locale'
import type { Person } from './person'

/** Reads well as a heading and within a sentence. */
export const NAMELESS: Bilingual = { fa: 'یک کیورایی', en: 'Kivora member' }

/** Who has neither a name nor a username is called something all the same. */
export const named = (person: Person): Person => (person.name.fa || person.name.en ? person : { ...person, name: NAMELESS })
