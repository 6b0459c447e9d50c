/*
 * Checks the legal texts and their list against each other. Each id in the table is loaded through
 * `loadLegalDoc`, as the app would do it, then its blocks are counted and its wording is searched
 * for faults. The last two tests cover ids without a text and the documents that signing in
 * accepts.
 */
import { describe, expect, test } from 'vitest'
import type { Bilingual } from '#/core/i18n/locale'
import { TERMS_VERSION } from '../profileStore'
import { LEGAL_DOCS, type LegalDoc, legalDocMeta } from './legalDocs'
import { loadLegalDoc } from './loadLegalDoc'

/**
 * The order gives the six numbers of each row below their meaning: `[12, 17, 8, 1, 1, 0]` is 12
 * headings, 17 paragraphs, 8 items, 1 note, 1 warning and no row.
 */
const KINDS = ['h', 'p', 'li', 'note', 'warn', 'row'] as const

/** Texts with `**` for bold words, and texts that are shown as they are. */
function textsOf({ summary, blocks }: LegalDoc) {
  const rich: Bilingual[] = []
  const plain = [summary]
  // Both cells of a row are plain, like headings; the other kinds may contain bold words.
  for (const block of blocks)
    if (block.k === 'row') plain.push(block.a, block.b)
    else (block.k === 'h' ? plain : rich).push(block.text)
  return { rich, plain }
}

/** Spelling errors in Persian, except in addresses. */
const MISSPELT = /[يكة0-9?,;"]|(^|\s)ن?می\s|\sها(ی|یی|یم|یت|یش)?(\s|$)|\s[.،؛:؟!]|ه ی\s/

describe.each([
  ['terms', [12, 17, 8, 1, 1, 0]],
  ['privacy', [12, 11, 20, 1, 2, 11]],
  ['community', [11, 7, 15, 1, 2, 0]],
  ['location', [7, 6, 15, 1, 1, 0]],
  ['verification', [6, 6, 12, 1, 1, 0]],
  ['safety', [5, 2, 22, 1, 1, 0]],
  ['report', [7, 6, 19, 2, 0, 0]],
  ['child', [5, 4, 9, 1, 1, 0]],
  ['data', [5, 4, 8, 2, 1, 10]],
])('%s', (id, counts) => {
  test('begins with a heading and has all its blocks', async () => {
    // An id without a text gives undefined, so the destructuring throws and the test fails.
    const { blocks } = (await loadLegalDoc(id))!
    expect(blocks[0]!.k).toBe('h')
    expect(KINDS.map((kind) => blocks.filter(({ k }) => k === kind).length)).toEqual(counts)
  })

  test('exists in both languages, with paired bold marks and correct Persian spelling', async () => {
    const { rich, plain } = textsOf((await loadLegalDoc(id))!)
    // Counts the marks by the pieces between them: `a **b** c` splits into three pieces, so it has
    // two marks.
    const marks = (text: string) => text.split('**').length - 1
    // Addresses are cut out first, since their digits would count as misspelt Persian. Filtering
    // for faults, instead of asserting on each text, makes a failure print the sentences
    // concerned.
    const faults = [...rich, ...plain].filter(({ fa, en }) => !fa.trim() || !en.trim() || MISSPELT.test(fa.replace(/[\w@.-]+\.\w+/g, '')))
    expect(faults).toEqual([])
    expect(plain.filter(({ fa, en }) => marks(fa + en) > 0)).toEqual([])
    // An odd number means that a bold part isn't closed; unequal numbers mean that a bold part is
    // missing in one language.
    expect(rich.filter(({ fa, en }) => marks(fa) % 2 || marks(fa) !== marks(en))).toEqual([])
  })
})

test('an unknown id has no text, and the title of the terms', async () => {
  // `index` is a page of the sheet but not a document. `constructor` exists on every plain object,
  // and the last id looks like a path out of the folder; neither matches, as the whole string
  // `./bodies/….ts` has to be a key of the glob.
  for (const id of ['index', '', 'constructor', '../legalDocs']) {
    expect(await loadLegalDoc(id)).toBeUndefined()
    expect(legalDocMeta(id).id).toBe('terms')
  }
  expect(legalDocMeta('data').id).toBe('data')
})

test('signing in accepts three documents, in the version that is recorded', () => {
  const accepted = LEGAL_DOCS.filter((doc) => doc.consented)
  // Compares the order too, as `filter` keeps the display order of the list.
  expect(accepted.map(({ id, version }) => [id, version])).toEqual(['terms', 'privacy', 'community'].map((id) => [id, TERMS_VERSION]))
})
