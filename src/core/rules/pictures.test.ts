/*
 * Compares the picture lists with the files in the public folders, and runs the scene captions
 * through the words filter. Sorted lists are compared whole, so a missing file, an unlisted one or
 * a duplicate fails.
 */
import { readdirSync } from 'node:fs'
import { expect, test } from 'vitest'
import { checkWords } from './checkWords'
import { PORTRAITS, SCENES } from './pictures'

test.each([
  ['people', PORTRAITS],
  ['scenes', SCENES],
])('the list of %s contains each picture once, and no others', (folder, pictures) => {
  const files = readdirSync(new URL(`../../../public/${folder}`, import.meta.url))
  expect(pictures.map(({ src }) => src).sort()).toEqual(files.map((file) => `/${folder}/${file}`).sort())
})

test('every caption is allowed', () => {
  const refused = SCENES.flatMap(({ fa, en }) => [fa, en]).filter((caption) => checkWords(caption, 'caption').verdict !== 'ok')
  expect(refused).toEqual([])
})
