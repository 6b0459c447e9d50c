// Checks that the React compiler compiles every component and hook. It silently skips a whole function that contains one unsupported
// expression, and that function then renders without memoisation. A function that must be excluded says 'use no memo' with the reason, and
// is listed here. Results are cached by file content.
import { createHash } from 'node:crypto'
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { availableParallelism } from 'node:os'
import { join } from 'node:path'
import { isMainThread, parentPort, Worker, workerData } from 'node:worker_threads'

const MEMORY = 'node_modules/.cache/compiled.json'
const OPT_OUT = /^\s*['"]use no memo['"]/m

/** Functions of a file that the compiler skipped: `line name: reason`. */
async function lookAt(file, text) {
  // Imported here because only the workers need it: with everything cached, no worker starts and
  // Babel isn't loaded.
  const { transformSync } = await import('@babel/core')
  const skipped = new Map()
  const logEvent = (_, { kind, fnLoc, detail, reason, data }) => {
    if (kind === 'CompileSuccess') return
    const { start, end } = fnLoc ?? { start: { line: 1 }, end: { line: 1 } }
    const lines = text.split('\n').slice(start.line - 1, end.line)
    const at = detail?.primaryLocation?.() ?? detail?.loc
    const why = detail?.reason ?? reason ?? String(data).split('\n')[0]
    // Keyed by the function's first line, so several reports on one function leave one entry, the
    // last. `line` points to the cause if the compiler names it, and the opt-out is looked for
    // only in the function's first 12 lines.
    skipped.set(start.line, {
      line: at?.start?.line ?? start.line,
      name: /(?:function|const)\s+(\w+)/.exec(lines[0])?.[1] ?? lines[0].trim(),
      why,
      isMeant: OPT_OUT.test(lines.slice(0, 12).join('\n')),
    })
  }
  transformSync(text, {
    filename: file,
    babelrc: false,
    configFile: false,
    code: false,
    parserOpts: { plugins: ['typescript', 'jsx'] },
    plugins: [['babel-plugin-react-compiler', { noEmit: true, logger: { logEvent } }]],
  })
  return [...skipped.values()]
}

// The same file is the worker's program: a worker handles its share of the files and sends back
// one message for each.
if (!isMainThread) {
  for (const [file, text] of workerData) parentPort.postMessage([file, await lookAt(file, text)])
} else {
  const { version } = createRequire(import.meta.url)('babel-plugin-react-compiler/package.json')
  const files = readdirSync('src', { recursive: true })
    .filter((file) => /\.tsx?$/.test(file) && !/\.(test|testing|bench|d)\.tsx?$/.test(file))
    .map((file) => join('src', file))
    .map((file) => [file, readFileSync(file, 'utf8')])
    .filter(([, text]) => /\buse[A-Z]|<[A-Z/]/.test(text))
  // The compiler's version is part of the key, so updating it makes all files fresh.
  const keyOf = (text) => createHash('sha1').update(version).update(text).digest('base64')
  let known = {}
  try {
    known = JSON.parse(readFileSync(MEMORY, 'utf8'))
  } catch {
    // no cache yet
  }
  const keys = new Map(files.map(([file, text]) => [file, keyOf(text)]))
  // A file without skipped functions is stored as an empty list, which is truthy, so it counts as
  // known too.
  const fresh = files.filter(([file]) => !known[keys.get(file)])
  // One worker per 40 new files, up to the number of processors: 100 files take at most three, and
  // none take none.
  const hands = Math.min(availableParallelism(), Math.ceil(fresh.length / 40))
  await Promise.all(
    Array.from({ length: hands }, (_, hand) => {
      const worker = new Worker(new URL(import.meta.url), { workerData: fresh.filter((_, k) => k % hands === hand) })
      worker.on('message', ([file, skipped]) => {
        known[keys.get(file)] = skipped
      })
      return new Promise((resolve, reject) => worker.on('error', reject).on('exit', resolve))
    }),
  )
  mkdirSync('node_modules/.cache', { recursive: true })
  // Keeps only the keys of the present files, so results of old contents drop out.
  writeFileSync(MEMORY, JSON.stringify(Object.fromEntries([...keys.values()].map((key) => [key, known[key]]))))

  const skipped = files.flatMap(([file]) => known[keys.get(file)].map((one) => ({ ...one, file })))
  for (const { file, line, name, why, isMeant } of skipped)
    console[isMeant ? 'log' : 'error'](
      `${file}:${line} ${name} ${isMeant ? 'is left out by the React compiler, as it says' : `isn't taken by the React compiler: ${why}`}`,
    )
  // Comes after the cache is written, so the next run reports the same functions from it.
  // Functions that say 'use no memo' don't fail the check.
  if (skipped.some(({ isMeant }) => !isMeant)) process.exit(1)
}
