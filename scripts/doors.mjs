// Checks which way imports run: a lower room never imports a higher one, and .ts never imports .tsx.
import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, normalize, relative } from 'node:path'

const SRC = 'src'
const files = readdirSync(SRC, { recursive: true }).filter((file) => /\.tsx?$/.test(file) && !/\.(test|bench|d)\.tsx?$/.test(file))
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

function resolve(from, wanted) {
  const path = wanted.startsWith('#/') ? wanted.slice(2) : wanted.startsWith('.') ? normalize(join(dirname(from), wanted)) : null
  return path && [path, `${path}.ts`, `${path}.tsx`, `${path}/index.ts`].find((name) => known.has(name))
}

const faults = []
for (const file of files) {
  const text = readFileSync(join(SRC, file), 'utf8')
  for (const [, types, wanted] of text.matchAll(/^(?:import|export)\s+(type\s)?[^'"]*?from\s+['"]([^'"]+)['"]/gm)) {
    const target = resolve(file, wanted)
    if (!target || types) continue
    if (storey(target) > storey(file)) faults.push(`${file} imports ${target}, which stands above it`)
    else if (file.endsWith('.ts') && target.endsWith('.tsx') && file !== 'ui/kit/index.ts')
      faults.push(`${file} imports the screen file ${target}`)
  }
}
for (const fault of faults) console.error(relative('.', join(SRC, fault)))
if (faults.length) process.exit(1)
