/*
 * Checks the built app against the oldest web view in two ways. The first three tests search the
 * files in `BUILT` as text, so they judge the last build and not the sources. A text search sees
 * names but not types, which is why lists of exceptions and the code's own method names filter out
 * false finds. The other tests run the app in a browser that is made to act like an old one.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Identifier } from '@mdn/browser-compat-data'
import { expect, test } from 'vitest'
import { openApp } from './app'
import { BUILT } from './build'
import { css, FUNCTIONS, isNewer, likeOldest, since } from './oldestView'
import { openAsSara } from './sara'

const built = (ending: string) =>
  readdirSync(BUILT, { recursive: true, encoding: 'utf8' })
    .filter((file) => file.endsWith(ending))
    .map((file) => [file, readFileSync(join(BUILT, file), 'utf8')] as const)

/** `index.html` adds these functions to the page, but workers don't have them. */
const FILLED_IN = ['toSorted', 'toReversed', 'toSpliced', 'with', 'URL.canParse']
/** Libraries call these only if they exist. */
const ASKED_FOR = ['startViewTransition', 'skipTransition', 'transferToFixedLength']

test('the app and its libraries call no function that the oldest web view lacks', () => {
  const scripts = built('.js')
  const all = scripts.map(([, code]) => code).join('\n')
  // If the code defines a method with the same name, a call most likely means that one.
  const own = new Set(
    [...all.matchAll(/(?:[{,;}\s]([a-z]\w*)(?:\([^()]*\)\s*\{|:))|\.([a-z]\w*)=[^=]/g)].map(([, method, set]) => method ?? set),
  )
  // Holds each function as `Owner.name`, and also by its bare name for calls whose owner can't be
  // told from the text. If two owners have the same name since versions 90 and 110, the bare name
  // gets 90, so such a call is reported only if even the earliest is too new.
  const first = new Map<string, number>()
  for (const [owner, name, version] of FUNCTIONS) {
    first.set(`${owner}.${name}`, version)
    if (!own.has(name)) first.set(name, Math.min(version, first.get(name) ?? version))
  }
  const newer = scripts.flatMap(([file, code]) => {
    const known = [...ASKED_FOR, ...(/worker|^sw\./i.test(file) ? [] : FILLED_IN)]
    // Only a capitalised word directly before the dot counts as an owner: `URL.canParse(` gives
    // `URL.canParse`, while `list.at(` gives `at`. An owner that `first` doesn't know falls back
    // to the bare name, too.
    return [...code.matchAll(/(?:(?<![\w$.])([A-Z]\w*)|[\w$)\]])\??\.([a-zA-Z]\w*)\??\(/g)]
      .map(([, owner, name]) => (first.has(`${owner}.${name}`) ? `${owner}.${name}` : name!))
      .filter((name) => isNewer(first.get(name)) && !known.includes(name))
      .map((name) => `${file}: ${name} is of version ${first.get(name)}`)
  })
  expect([...new Set(newer)]).toEqual([])
})

/** Without these, a page only looks plainer, or the same feature exists under another name. */
const DISPENSABLE = /^(text-wrap|field-sizing|mask|background-clip|overscroll-behavior)/
/** `build/plainStyles.ts` adds a plain form of these. */
const MADE_PLAIN = ['color-mix', 'lab']

test('the styles need nothing that the oldest web view lacks', () => {
  // The colon keeps properties apart from functions, which end in a parenthesis: `translate:` and
  // `translate(` are different features with their own versions.
  const versions = new Map(Object.entries(css.properties!).map(([name, property]) => [`${name}:`, since(property as Identifier)]))
  const addFunctions = (types: object) => {
    for (const [name, type] of Object.entries(types) as [string, Identifier][]) {
      if (name === '__compat') continue
      versions.set(`${name}(`, since(type))
      // The data nest functions inside their type, as `color-mix` inside `color`, so each level is
      // searched as well. `__compat` is the record of the level itself, not a name.
      addFunctions(type)
    }
  }
  addFunctions(css.types!)
  const newer = built('.css').flatMap(([file, code]) =>
    [...code.matchAll(/(?<=[{;])[a-z-]+:|(?<=[\s:,(])[a-z-]+\(/g)]
      .map(([name]) => name)
      .filter((name) => isNewer(versions.get(name)) && !DISPENSABLE.test(name) && !MADE_PLAIN.includes(name.slice(0, -1)))
      .map((name) => `${file}: ${name} is of version ${versions.get(name)}`),
  )
  expect([...new Set(newer)]).toEqual([])
})

test('no script sets the easing `linear()`, because old web views would skip the whole animation', () => {
  // The quote directly before the name limits this to strings that begin with the easing.
  // `linear-gradient(` and a call of a function named `linear` don't match.
  const files = built('.js').filter(([, code]) => /["'`]linear\(/.test(code))
  expect(files.map(([file]) => file)).toEqual([])
})

test('every tab opens in the oldest web view, and a link opens its target', async () => {
  const { page, go, errors } = await openAsSara({ before: likeOldest })
  for (const [path, shows] of [
    ['/game', 'Popular games'],
    ['/explore', 'No posts from others to show'],
    ['/messages', 'Chats'],
    ['/me', 'Views today'],
  ] as const) {
    await go(path)
    await page.getByRole('main').getByText(shows).filter({ visible: true }).first().waitFor()
  }
  await page.goto(`${new URL(page.url()).origin}/?dl=kivora://post/7/comments`)
  await page.waitForURL(/\/post\/7\?c=1$/)
  // Comes last, so that it covers the errors of all four tabs and of the link.
  expect(errors).toEqual([])
})

test.each([
  ['en', /^Kivora doesn't run on this version of Android System WebView/],
  ['fa', /^کیورا با این نسخه از Android System WebView اجرا نمی‌شود/],
] as const)('on an older web view, the page says what to update, in %s, and the app doesn’t start', async (lang, message) => {
  const { page, errors } = await openApp({
    lang,
    before: (opened) =>
      opened.addInitScript(() => {
        // The real function has to be kept before it is replaced, or the replacement would call
        // itself without end.
        const { supports } = CSS
        // The first argument is either a property or a whole condition, and the search finds
        // `container-type` in both. Every other question gets the browser's true answer.
        CSS.supports = (...asked: string[]) => !/container-type/.test(asked[0]!) && supports.apply(CSS, asked as [string])
      }),
  })
  await page.getByRole('alert').getByText(message).waitFor()
  // The message alone isn't enough: the app's root and its script tags must be gone, too.
  expect(await page.locator('#root, script[src]').count()).toBe(0)
  expect(errors).toEqual([])
})
