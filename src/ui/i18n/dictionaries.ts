import type { Locale } from './locale'
import { account } from './words/account'
import { attn } from './words/attn'
import { auth } from './words/auth'
import { badge } from './words/badge'
import { banned } from './words/banned'
import { common } from './words/common'
import { gold } from './words/gold'
import { legal } from './words/legal'
import { level } from './words/level'
import { me } from './words/me'
import { nav } from './words/nav'
import { offline } from './words/offline'
import { sanction } from './words/sanction'
import { seal } from './words/seal'
import { security } from './words/security'
import { style } from './words/style'
import { tab } from './words/tab'
import { time } from './words/time'
import { update } from './words/update'
import { username } from './words/username'
import { words as wordsFilter } from './words/words'

/** Every text of the app. One file an area; a new area is one import and one line here. */
const words = {
  ...account,
  ...attn,
  ...auth,
  ...badge,
  ...banned,
  ...common,
  ...gold,
  ...legal,
  ...level,
  ...me,
  ...nav,
  ...offline,
  ...sanction,
  ...seal,
  ...security,
  ...style,
  ...tab,
  ...time,
  ...update,
  ...username,
  ...wordsFilter,
}

export type TextKey = keyof typeof words

/** One flat map from key to text for each language. */
export const DICTIONARIES = { fa: {}, en: {} } as Record<Locale, Record<string, string>>
for (const [key, text] of Object.entries(words)) {
  DICTIONARIES.fa[key] = text.fa
  DICTIONARIES.en[key] = text.en
}
