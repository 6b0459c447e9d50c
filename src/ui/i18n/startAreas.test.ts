/*
 * Guards the first paint against texts that have not loaded. From `main.tsx` it follows static
 * imports, takes the word files reached as the loaded areas, and fails when a screen or shell file
 * names a key of another area.
 */
import { existsSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'
import { DICTIONARIES } from './dictionaries'

const SRC = join(import.meta.dirname, '../..')

/** The files whose code the first paint waits for. */
function startFiles(file: string, found = new Set<string>()): Set<string> {
  if (found.has(file)) return found
  // Added before its imports are followed, so two files that import each other do not recurse for
  // ever.
  found.add(file)
  for (const [, types, wanted = ''] of readFileSync(file, 'utf8').matchAll(
    /^(?:import|export)\s+(type\s)?(?:[^'"]*?from\s+)?['"]([^'"]+)['"]/gm,
  )) {
    const path = wanted.startsWith('#/') ? join(SRC, wanted.slice(2)) : join(dirname(file), wanted)
    // Type imports and packages are skipped, since neither leads to code in this folder. A path
    // that fits none of the three forms, such as a stylesheet, is skipped too.
    const target = !types && /^[.#]/.test(wanted) && [`${path}.ts`, `${path}.tsx`, join(path, 'index.ts')].find(existsSync)
    if (target) startFiles(target, found)
  }
  return found
}

test('what the first paint says is there with the start', () => {
  const files = [...startFiles(join(SRC, 'main.tsx'))]
  const areas = files.flatMap((file) => /i18n\/words\/(\w+)\.ts$/.exec(file)?.[1] ?? [])
  // Proves that the walk reaches the word files at all.
  expect(areas).toContain('tab')
  // Only whole keys in single quotes are seen. `'level.title'` splits into `level` and `.title`,
  // and is reported unless `words/level.ts` was reached. Strings that are no dictionary key are
  // ignored.
  const missing = files
    .filter((file) => file.endsWith('.tsx') || file.includes('/core/shell/'))
    .flatMap((file) =>
      [...readFileSync(file, 'utf8').matchAll(/'([a-z]\w*)(\.[\w.]+)'/gi)]
        .filter(([, area = '', rest = '']) => area + rest in DICTIONARIES.en && !areas.includes(area))
        .map(([text]) => `${file.slice(SRC.length + 1)} says ${text}`),
    )
  expect(missing).toEqual([])
})
