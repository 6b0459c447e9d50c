import { useDeferredValue } from 'react'
import { blockingHits, checkWords, type WordsField } from './checkWords'

/** The words filter for a field that someone types in. It follows a moment later, so that typing stays smooth. */
export function useWordsCheck(text: string, field: WordsField) {
  const checked = useDeferredValue(text)
  const check = checkWords(checked, field)
  return { check, marks: blockingHits(check, field), blocked: check.verdict === 'block', text: checked }
}
