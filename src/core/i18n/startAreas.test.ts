/*
 * Guards which translation areas load together with which screens, by reading source files as text
 * instead of building a bundle. Starting from an entry file, it follows static imports to a set of
 * paths, derives from those paths which word areas come along, then searches the same files for
 * quoted text keys of any other area. The first test does this for the app's entry file, the
 * second for the sign-in screens on top of it. A failing test lists each file with the key it
 * uses.
 */
import { existsSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'
import { DICTIONARIES } from './dictionaries'

/**
 * Two levels up from src/core/i18n is src itself. Moving this test to another depth means changing
 * this path, since both the '#/' imports and the entry files are resolved against it.
 */
const SRC = join(import.meta.dirname, '../..')

/** All files that the first paint has to wait for, by following static imports. */
function startFiles(file: string, found = new Set<string>()): Set<string> {
  // Stops at files seen before. Adding the file before reading its imports is what makes circular
  // imports end; otherwise two files that import each other would recurse forever.
  if (found.has(file)) return found
  found.add(file)
  // Matches only statements that begin a line, including import lists over several lines and bare
  // side-effect imports. A dynamic `import('…')` has a bracket where the pattern needs a space, so
  // what it loads stays out of the set. `import type` and `export type` do match, but fill
  // `types`, by which they are skipped below. An inline `{ type X }` doesn't fill it, so that
  // module is followed.
  for (const [, types, wanted = ''] of readFileSync(file, 'utf8').matchAll(
    /^(?:import|export)\s+(type\s)?(?:[^'"]*?from\s+)?['"]([^'"]+)['"]/gm,
  )) {
    // '#/' stands for src: '#/core/clock/serverClock' becomes src/core/clock/serverClock. Anything
    // else is joined to the folder of the importing file, which gives a meaningful path only for
    // relative imports; the next line drops the rest.
    const path = wanted.startsWith('#/') ? join(SRC, wanted.slice(2)) : join(dirname(file), wanted)
    // Only paths that start with '.' or '#' are followed, so packages, 'node:' and 'virtual:'
    // modules end the walk. The first candidate that exists wins: .ts, then .tsx, then the
    // folder's index.ts. An import that fits none of them, such as a style sheet, is ignored
    // without an error.
    const target = !types && /^[.#]/.test(wanted) && [`${path}.ts`, `${path}.tsx`, join(path, 'index.ts')].find(existsSync)
    if (target) startFiles(target, found)
  }
  // This is the same set that was passed in, so the recursive calls above needn't use their
  // result. It includes the starting file itself.
  return found
}

/** The texts that these files use although their area isn't bundled with them. */
function missingIn(files: readonly string[], areas: readonly string[]): string[] {
  // The word files are left out because they define the keys, and would otherwise report
  // themselves. In other files, a quoted string counts only if it is a key of the English
  // dictionary, so 'node.fs' or a file name isn't mistaken for a text. For example,
  // 'auth.error.date' splits into the area 'auth' and the rest '.error.date', and is reported
  // unless 'auth' is among the areas. Keys in double quotes or template strings aren't noticed.
  return files
    .filter((file) => !file.includes('/i18n/words/'))
    .flatMap((file) =>
      [...readFileSync(file, 'utf8').matchAll(/'([a-z]\w*)(\.[\w.]+)'/gi)]
        .filter(([, area = '', rest = '']) => area + rest in DICTIONARIES.en && !areas.includes(area))
        .map(([text]) => `${file.slice(SRC.length + 1)} says ${text}`),
    )
}
/**
 * The area is the name of its file: …/i18n/words/tab.ts gives 'tab', and other paths give nothing.
 * A word file must therefore be named like the prefix of its keys, or its texts count as missing.
 */
const areasIn = (files: readonly string[]) => files.flatMap((file) => /i18n\/words\/(\w+)\.ts$/.exec(file)?.[1] ?? [])
/**
 * Collected once while the module loads and shared by both tests. If main.tsx can't be read, this
 * throws before either of them runs.
 */
const start = [...startFiles(join(SRC, 'main.tsx'))]

// The check for 'tab' comes first because the second one would also pass on an empty list, for
// example if the import pattern stopped matching. Only .tsx files and files under src/app are
// searched. A helper such as translate.ts is skipped, although it names 'auth.error.date', whose
// area startAreas.ts doesn't export.
test('the texts of the first paint are in the start bundle', () => {
  expect(areasIn(start)).toContain('tab')
  const speaking = start.filter((file) => file.endsWith('.tsx') || file.includes('/src/app/'))
  expect(missingIn(speaking, areasIn(start))).toEqual([])
})

// Files of the start bundle are taken out, so only what the sign-in screens add is searched, here
// with plain .ts files included. Texts may come from either bundle, hence the areas of both. The
// two screens are walked separately, so a file that both import appears twice in `wayIn`; that can
// only repeat a line in the failure message.
test('the texts of the sign-in screens are bundled with them', () => {
  const wayIn = ['SignInSheet', 'AuthStage'].flatMap((name) => [...startFiles(join(SRC, `account/${name}.tsx`))])
  expect(areasIn(wayIn)).toContain('auth')
  const signInFiles = wayIn.filter((file) => !start.includes(file))
  expect(missingIn(signInFiles, areasIn([...start, ...wayIn]))).toEqual([])
})
