import type { Bilingual } from '#/core/i18n/locale'
import { pick } from '#/core/i18n/translate'
import type { Person } from './person'

/** Must read well as a heading and within a sentence. */
export const NAMELESS: Bilingual = { fa: 'یک کیورایی', en: 'Kivora member' }

/** Gives a general name to people who have neither a name nor a username. */
export const named = (person: Person): Person => (person.name ? person : { ...person, name: pick(NAMELESS) })
