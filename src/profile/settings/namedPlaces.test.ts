/*
 * Checks that the places and names mentioned in the app's texts exist. The dictionaries and the
 * legal documents are first brought into one form, a bilingual text with its place, so that a
 * failure shows where to look. One test follows the settings paths in these texts, and the other
 * looks up quoted names among the app's texts.
 */
import { expect, test } from 'vitest'
import { LEGAL_DOCS } from '#/account/legal/legalDocs'
import { loadLegalDoc } from '#/account/legal/loadLegalDoc'
import { DICTIONARIES } from '#/core/i18n/dictionaries'
import { type Bilingual, LOCALES, type Locale } from '#/core/i18n/locale'
import type { TextKey } from '#/core/i18n/translate'
import { FAQ } from '#/safety/support/faqEntries'
import { SETTINGS_INDEX } from './settingsIndex'

/** A text, and the key or document in which it stands. */
interface NamingText extends Bilingual {
  place: string
}
const textOf = (key: string): NamingText => ({ place: key, fa: DICTIONARIES.fa[key]!, en: DICTIONARIES.en[key]! })

const ANSWERS = FAQ.flatMap(({ q, a }) => [textOf(q), textOf(a)])
const DOCUMENTS: NamingText[] = []
for (const { id } of LEGAL_DOCS) {
  const { summary, blocks } = (await loadLegalDoc(id))!
  const texts = blocks.flatMap((block) => (block.k === 'row' ? [block.a, block.b] : [block.text]))
  DOCUMENTS.push(...[summary, ...texts].map((text) => ({ place: id, ...text })))
}

/**
 * Persian runs from right to left, so its arrow points left.
 */
const STEP = { fa: ' ← ', en: ' → ' }
/** The username is in the account's sheet, which the settings' search opens as a whole. */
const PAGES: readonly { title: TextKey; page: TextKey }[] = [...SETTINGS_INDEX, { title: 'username.title', page: 'account.title' }]

/** Follows each “Settings → …” in a text. Returns the keys of the titles on the way, and the words that lead nowhere. */
function pathsIn(text: string, locale: Locale): string[][] {
  const step = STEP[locale]
  // The part before the first path is dropped. A text without a path gives an empty list.
  const [, ...starts] = text.split(DICTIONARIES[locale]['me.settings'] + step)
  return starts.map((start) => {
    const path: string[] = []
    // The split took the first arrow away, so it is put back. “Settings → A → B” is read as “ → A
    // → B”, one step per round.
    for (let rest = step + start; rest.startsWith(step); ) {
      rest = rest.slice(step.length)
      const parent = path.at(-1)
      // The first step must be in a settings group, and each later one on the page before it. A
      // letter right after the name means that a longer word stands there, so it doesn't match.
      const next = PAGES.filter(({ page }) => (parent ? page === parent : page.startsWith('settings.group.')))
        .map(({ title }) => ({ title, name: DICTIONARIES[locale][title]! }))
        .find(({ name }) => rest.startsWith(name) && !/^\p{L}/u.test(rest.slice(name.length)))
      path.push(next?.title ?? `nowhere: ${rest}`)
      // Without a match, nothing is left to read, so the loop ends.
      rest = rest.slice(next?.name.length ?? rest.length)
    }
    return path
  })
}

test('every “Settings → …” in the app leads to an existing page, the same in both languages', () => {
  const texts = [...Object.keys(DICTIONARIES.fa).map(textOf), ...DOCUMENTS]
  const paths = texts.map(({ place, fa, en }) => ({ place, fa: pathsIn(fa, 'fa').join(), en: pathsIn(en, 'en').join() }))
  // Fails if hardly any paths are found, since the next check would then pass without testing
  // anything.
  expect(paths.filter(({ fa }) => fa).length).toBeGreaterThan(9)
  expect(paths.filter(({ fa, en }) => fa !== en || fa.includes('nowhere'))).toEqual([])
})

/** Quoted words that aren't names. */
const PLAIN_WORDS = ['ما', 'We', 'نه']

test.each(LOCALES)('%s: every name that the help page or a document quotes is a text of the app', (locale) => {
  const names = new Set([...Object.values(DICTIONARIES[locale]), ...LEGAL_DOCS.map(({ title }) => title[locale]), ...PLAIN_WORDS])
  const quoted = [...ANSWERS, ...DOCUMENTS].flatMap((text) =>
    [...text[locale].matchAll(/[«“]([^»”]+)[»”]/g)].map(([, name]) => ({ place: text.place, name: name! })),
  )
  expect(quoted.length).toBeGreaterThan(4)
  expect(quoted.filter(({ name }) => !names.has(name) && !name.includes(STEP[locale]))).toEqual([])
})
