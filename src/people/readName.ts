import { textOf } from '#/lib/readFields'

/** Characters that change the order of the letters around them, also in the sentence that contains the name. */
const REORDERING = /[\u202a-\u202e\u2066-\u2069]/g
/** U+2800 is the Braille pattern without dots. */
const VISIBLE = /[^\s\p{Default_Ignorable_Code_Point}\u2800]/u

/** Reads a name that a user has written. Null if nobody could see it, because it has only blanks. */
export function readName(value: unknown): string | null {
  const name = (textOf(value) ?? '').replace(REORDERING, '').trim()
  return VISIBLE.test(name) ? name : null
}
