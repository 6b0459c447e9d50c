// Runs the tests of an npm script, and then the files with failed tests once more, because a test can fail by chance on a busy machine. The
// output ends with the names of such tests. After many failures, nothing runs again. Why not Vitest's `--retry`: it repeats a test at once,
// while the machine is still busy, and doesn't name it.
import { spawnSync } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, relative } from 'node:path'

const MAX_BY_CHANCE = 6

const [script] = process.argv.slice(2)
const folder = mkdtempSync(join(tmpdir(), 'kivora-tests-'))
const results = join(folder, 'results.json')
const run = (...options) => spawnSync('npm', ['run', script, '--', ...options], { stdio: 'inherit' }).status === 0

/** The files in which tests failed, with the titles of these tests. None if the run ended early, for example because a test never ended. */
function readFailures() {
  try {
    const files = JSON.parse(readFileSync(results, 'utf8')).testResults.filter(({ status }) => status === 'failed')
    return files.map(({ name, assertionResults }) => ({
      file: relative('.', name),
      titles: assertionResults.filter(({ status }) => status === 'failed').map(({ title }) => title),
    }))
  } catch {
    return []
  }
}

const passed = run('--reporter=default', '--reporter=json', `--outputFile.json=${results}`)
const failures = passed ? [] : readFailures()
rmSync(folder, { recursive: true })
if (passed) process.exit(0)
if (failures.length > MAX_BY_CHANCE) process.exit(1)
// Without a failed file, everything runs again.
console.log(`\nOnce more: ${failures.length ? failures.map(({ file }) => file).join(' ') : 'all tests'}`)
if (!run(...failures.map(({ file }) => file))) process.exit(1)
for (const { file, titles } of failures) console.log(`Passed only the second time: ${file}: ${titles.join(' / ')}`)
