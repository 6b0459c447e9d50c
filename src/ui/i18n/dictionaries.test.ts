/*
 * Checks the loaded dictionaries against the key list and the writing rules, and collects every
 * fault before asserting, so one run names them all.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { DICTIONARIES } from './dictionaries'

const known = new Set(
  readFileSync(new URL('./keys.txt', import.meta.url), 'utf8')
    .trim()
    .split('\n'),
)
/**
 * Takes only the brace and the name, so `{n|coin|coins}` and `{n}` both give `{n`. Sorting allows
 * a different word order.
 */
const placeholders = (text: string) => (text.match(/\{\w*/g) ?? []).sort().join()

test('every text stands in both languages, on one line, with the same placeholders and Persian letters', () => {
  const faults = Object.entries(DICTIONARIES.fa).flatMap(([key, fa]) => {
    // A missing English text is treated as an empty one.
    const en = DICTIONARIES.en[key] ?? ''
    return [
      !known.has(key) && 'is no key of the list',
      !fa !== !en && 'is empty in one language',
      /[\n\r]/.test(fa + en) && 'has more than one line',
      /[يك]/.test(fa) && 'has an Arabic letter',
      /'/.test(en) && 'has a straight apostrophe',
      /[0-9]/.test(fa) && !/\{/.test(fa) && 'has Latin digits in Persian',
      placeholders(fa) !== placeholders(en) && `has other placeholders: ${placeholders(fa)} and ${placeholders(en)}`,
    ]
      .filter(Boolean)
      .map((fault) => `${key} ${fault}`)
  })
  expect(faults).toEqual([])
})
