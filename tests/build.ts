import { type ChildProcess, spawn } from 'node:child_process'
import { existsSync, mkdirSync, renameSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { pause, SECOND } from '#/lib/time'

const ROOT = join(import.meta.dirname, '..')

/**
 * The folder with the built app for the flow tests. Each test run has its own folder, which its workers share, or is given one with an
 * up-to-date build.
 */
export const BUILT = process.env.KIVORA_BUILT ?? join(ROOT, 'node_modules/.kivora', `flow-${process.pid}`)
process.env.KIVORA_BUILT = BUILT
const DRAFT = `${BUILT}.draft`
const FAILED = `${BUILT}.failed`

/**
 * The flow tests use the app as it ships. It is built while other tests run. The build needs its own process, because in the test runner's
 * process it would contain React's development version.
 */
export default function setup(): (() => void) | undefined {
  // In a run of all tests, two projects ask for the build.
  if (existsSync(BUILT) || process.env.KIVORA_BUILDS === BUILT) return
  process.env.KIVORA_BUILDS = BUILT
  const build: ChildProcess = spawn(
    process.execPath,
    [join(ROOT, 'node_modules/vite/bin/vite.js'), 'build', '--mode', 'trial', '--outDir', DRAFT, '--emptyOutDir', '--logLevel', 'error'],
    { cwd: ROOT, env: { ...process.env, NODE_ENV: 'production' }, stdio: 'inherit' },
  )
  build.on('exit', (code) => {
    if (code === 0) renameSync(DRAFT, BUILT)
    else mkdirSync(FAILED, { recursive: true })
  })
  return () => {
    build.kill()
    for (const folder of [DRAFT, FAILED, BUILT]) rmSync(folder, { recursive: true, force: true })
  }
}

/** Each file of flow tests waits for the build. */
export async function whenBuilt(): Promise<void> {
  while (!existsSync(BUILT)) {
    if (existsSync(FAILED)) throw new Error('the app can’t be built: why, the build has said above')
    await pause(SECOND / 5)
  }
}
