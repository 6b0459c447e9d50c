/*
 * Checks how addresses find their screens, first on a small table whose order deliberately puts
 * general paths before specific ones, then on the app's own table. The last test scans the source
 * text for addresses and runs them through `findScreen`, so a renamed path fails here and not on a
 * user's tap.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { screens as appScreens } from '../routes'
import { TABS } from '../tabs'
import { findScreen, screen } from './screen'

const load = async () => () => null
const screens = [
  screen({ path: '/post/:id', load, props: ({ id }) => (/^-?\d+$/.test(id) ? { id: Number(id) } : null) }),
  screen({ path: '/post/:id/edit', load, parent: ({ id }) => `/post/${id}` }),
  screen({ path: '/post/new', load }),
  screen({ path: '/cup/:id?', load, parent: '/game' }),
  screen({ path: '/settings/*', load, parent: '/me' }),
  screen({ path: '/settings/notifications', load }),
]

// `/post/new` also fits `/post/:id`, which stands earlier in the table, and `/Post/-3` matches
// although its case differs.
test.each([
  ['/post/new', '/post/new', {}, '/'],
  ['/Post/-3', '/post/:id', { id: -3 }, '/'],
  ['/post/12/edit', '/post/:id/edit', { id: '12' }, '/post/12'],
  ['/cup', '/cup/:id?', {}, '/game'],
  ['/cup/5', '/cup/:id?', { id: '5' }, '/game'],
  ['/settings/privacy/blocked', '/settings/*', { '*': 'privacy/blocked' }, '/me'],
  ['/settings/notifications', '/settings/notifications', {}, '/'],
])('%s opens %s, whatever the order of the table', (path, expected, props, parent) => {
  const open = findScreen(screens, path)
  expect(open).toMatchObject({ screen: { path: expected }, parent })
  expect(open?.props).toEqual(props)
})

test('an invalid id opens no screen, and another id opens another screen', () => {
  // The pattern matches, but `props` returns `null` for `abc`.
  expect(findScreen(screens, '/post/abc')).toBeNull()
  expect(findScreen(screens, '/cup/5')?.key).not.toBe(findScreen(screens, '/cup/6')?.key)
})

test.each([
  ['/cup/5', true],
  ['/settings/privacy', false],
  ['/post/12/edit', false],
])('a screen opened from a tab has a close button, unless it is part of the tab: %s', (path, hasCloseButton) => {
  const table = [...screens, screen({ path: '/settings/privacy', load, parent: '/me', hasBackButton: true })]
  expect(findScreen(table, path)).toMatchObject({ hasCloseButton })
})

/**
 * The second group is the address; the first only makes the closing quote equal the opening one.
 */
const ADDRESS = /\b(?:(?:navigate|navigateTo|leaveTo|openPage)\(|(?:go|parent|to): (?:\(.*\) => )?)(['`])(\/\w.*?)\1/g

test('every address in the code opens a screen or a tab', () => {
  const files = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter((file) => /(?<!\.test)\.tsx?$/.test(file))
  const found = files.flatMap((file) => [...readFileSync(`src/${file}`, 'utf8').matchAll(ADDRESS)].map(([, , address]) => address!))
  // Templates go first, because an expression may contain a `?` itself: `/post/${a ?? b}?from=x`
  // becomes `/post/1?from=x`, then `/post/1`.
  const paths = found.map((address) => address.replace(/\$\{.*?\}+/g, '1').replace(/\?.*/, ''))
  // Any other address below the settings opens their first page.
  const isKnown = (path: string) =>
    TABS.some((tab) => tab.path === path) || (findScreen(appScreens, path)?.screen.path ?? '/settings/*') !== '/settings/*'
  // Without this, a pattern that no longer finds anything would pass the next check with an empty
  // list.
  expect(paths.length).toBeGreaterThan(100)
  expect(paths.filter((path) => !isKnown(path))).toEqual([])
})
