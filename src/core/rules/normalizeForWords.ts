import { foldDigits } from '#/core/text/foldDigits'

/** A text in the form that the words filter checks: with a unified spelling, and single spaces between words. */
export interface NormalForm {
  text: string
  /** For each character of `text`, the position in `source` of the character that it comes from. */
  map: readonly number[]
  source: string
}

/** Persian letters that sound alike. Users replace one with another to get a word past the filter. */
const FOLDS = new Map<string, string>()
const SOUNDS = { ی: 'يىئ', ک: 'كڪ', ه: 'ةحۀەھہ', ا: 'أإآ', و: 'ؤ', س: 'صث', ز: 'ذضظ', ت: 'ط', ق: 'غ' }
for (const [letter, others] of Object.entries(SOUNDS)) for (const other of others) FOLDS.set(other, letter)

/** Short vowels, tatweel, half-spaces and direction marks, which don't split a word. */
const IGNORED = /[\u200b-\u200f\u202a-\u202e\u2066-\u2069\ufeff\u0640\u064b-\u0652\u0670]/
const IN_WORD = /[\p{L}0-9@$]/u
const ONE_LETTER = /^\p{L}$/u

/** Replaces special shapes of letters («ｆｕｃｋ», «ﮐ») with the plain ones. Characters up to the Arabic block don't need this. */
const normalizeCharacter = (character: string) => (character < '\u0700' ? character : character.normalize('NFKC'))

interface Word {
  text: string
  map: number[]
}

function splitWords(source: string): Word[] {
  const words: Word[] = []
  let open = false
  let at = 0
  for (const character of foldDigits(source)) {
    const end = at + character.length
    for (const lower of normalizeCharacter(character).toLowerCase()) {
      if (IGNORED.test(lower)) continue
      const letter = FOLDS.get(lower) ?? lower
      // In «sh!t» it is a letter, in «hi!» the end of the sentence.
      const inWord = letter === '!' ? /[a-z]/i.test(source.charAt(end)) : IN_WORD.test(letter)
      if (inWord) {
        if (!open) words.push({ text: '', map: [] })
        const word = words.at(-1)!
        word.text += letter
        for (let i = 0; i < letter.length; i++) word.map.push(at)
      }
      open = inWord
    }
    at = end
  }
  return words
}

/** Joins single letters if there are at least three: «b a d» is a word, «a b» are two. */
function joinSpelledOut(words: readonly Word[]): Word[] {
  const joined: Word[] = []
  let i = 0
  while (i < words.length) {
    let end = i
    while (end < words.length && ONE_LETTER.test(words[end]!.text)) end++
    const letters = words.slice(i, end)
    if (letters.length >= 3) joined.push({ text: letters.map(({ text }) => text).join(''), map: letters.flatMap(({ map }) => map) })
    else {
      end = Math.max(end, i + 1)
      joined.push(...words.slice(i, end))
    }
    i = end
  }
  return joined
}

export function normalizeForWords(source: string): NormalForm {
  // Joined once at the end. A string that is read while it grows is copied for every letter.
  const letters: string[] = []
  const map: number[] = []
  for (const word of joinSpelledOut(splitWords(source))) {
    if (letters.length) {
      letters.push(' ')
      map.push(word.map[0]!)
    }
    for (let i = 0; i < word.text.length; i++) {
      const letter = word.text[i]!
      // Letters are written three times only for effect. Digits stay, because phone numbers may contain the same one three times.
      if (letter === letters.at(-1) && letter === letters.at(-2) && !/[0-9]/.test(letter)) continue
      letters.push(letter)
      map.push(word.map[i]!)
    }
  }
  return { text: letters.join(''), map, source }
}

const STAND_INS: Readonly<Record<string, string>> = { 1: 'i', 0: 'o', 3: 'e', 4: 'a', 5: 's', 7: 't', '@': 'a', $: 's', '!': 'i' }

/** Replaces digits and signs in Latin words with the letters they stand for. */
export const leetForm = (form: NormalForm): NormalForm => ({
  ...form,
  text: form.text.replace(/\S+/g, (word) => (/[a-z]/.test(word) ? word.replace(/[013457@$!]/g, (sign) => STAND_INS[sign]!) : word)),
})

/** Reduces each run of the same letter to a single one. */
export function squeezedForm({ text, map, source }: NormalForm): NormalForm {
  const kept = map.map((_, i) => i).filter((i) => text[i] !== text[i - 1])
  return { text: kept.map((i) => text[i]).join(''), map: kept.map((i) => map[i]!), source }
}

/** The end of the source character that a character of `text` comes from. */
export function sourceEnd({ map, source }: NormalForm, at: number): number {
  const start = map[at]!
  return start + (source.codePointAt(start)! > 0xffff ? 2 : 1)
}
