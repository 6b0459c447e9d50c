// Checks which way imports run: a lower room never imports a higher one, .ts never imports .tsx, and the app nothing of `dev/`.
// What is fetched on first use (`import()`) counts like the rest: it is needed all the same.
import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, normalize, relative } from 'node:path'

const SRC = 'src'
const files = readdirSync(SRC, { recursive: true }).filter((file) => /\.tsx?$/.test(file) && !/\.(test|testing|bench|d)\.tsx?$/.test(file))
const known = new Set(files)

/** The storey a file stands on; it may import its own and those below. */
function storey(file) {
  const screen = file.endsWith('.tsx')
  if (file.startsWith('lib/')) return 0
  if (/^(core\/(net|realtime|device)|ui\/(i18n|rules|text|sound))\//.test(file)) return 1
  if (/^(core\/(boot|shell)\/|main\.)/.test(file)) return 5
  if (/^ui\/(kit|identity)\//.test(file)) return screen || file === 'ui/kit/index.ts' ? 3 : 2
  return screen ? 4 : 2
}

const placeOf = (from, wanted) =>
  wanted.startsWith('#/') ? wanted.slice(2) : wanted.startsWith('.') ? normalize(join(dirname(from), wanted)) : null

const IMPORTS = [
  /^(?:import|export)\s+(type\s)?[^'"]*?from\s+['"]([^'"]+)['"]/gm,
  /^import\s+()['"]([^'"]+)['"]/gm,
  /(?<!typeof )\bimport\(()\s*['"]([^'"]+)['"]/g,
]

const faults = []
for (const file of files) {
  const text = readFileSync(join(SRC, file), 'utf8')
  for (const [, types, wanted] of IMPORTS.flatMap((pattern) => [...text.matchAll(pattern)])) {
    const place = placeOf(file, wanted)
    if (!place) continue
    if (place.startsWith('..')) faults.push(`${file} imports ${wanted}, which is no part of the app`)
    const target = [place, `${place}.ts`, `${place}.tsx`, `${place}/index.ts`].find((name) => known.has(name))
    if (!target || types) continue
    if (storey(target) > storey(file)) faults.push(`${file} imports ${target}, which stands above it`)
    else if (file.endsWith('.ts') && target.endsWith('.tsx') && file !== 'ui/kit/index.ts' && storey(file) < 5)
      faults.push(`${file} imports the screen file ${target}`)
  }
}
for (const fault of faults) console.error(relative('.', join(SRC, fault)))
if (faults.length) process.exit(1)
