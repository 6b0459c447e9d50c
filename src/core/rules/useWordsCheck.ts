import { useDeferredValue } from 'react'
import { blockingHits, checkWords, type WordsField } from './checkWords'

/** The words filter for a text field. It runs slightly later, so that typing stays smooth. */
export function useWordsCheck(text: string, field: WordsField) {
  const checked = useDeferredValue(text)
  const check = checkWords(checked, field)
  return { check, marks: blockingHits(check, field), blocked: check.verdict === 'block', text: checked }
}
