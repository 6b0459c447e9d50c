import { type ChildProcess, spawn } from 'node:child_process'
import { existsSync, mkdirSync, renameSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { pause, SECOND } from '#/lib/time'

const ROOT = join(import.meta.dirname, '..')

/** Where the flows find the app. A test run has a folder of its own, which its workers know too, or is given one with an up-to-date build. */
export const BUILT = process.env.KIVORA_BUILT ?? join(ROOT, 'node_modules/.kivora', `flow-${process.pid}`)
process.env.KIVORA_BUILT = BUILT
const DRAFT = `${BUILT}.draft`
const FAILED = `${BUILT}.failed`

/**
 * The flows run against what a phone gets: the app as it ships. It is built while other tests run. A process of its own, since the test
 * runner's would build React's development version.
 */
export default function setup(): (() => void) | undefined {
  if (existsSync(BUILT)) return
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

/** Each file of flows waits for the build. */
export async function whenBuilt(): Promise<void> {
  while (!existsSync(BUILT)) {
    if (existsSync(FAILED)) throw new Error('the app can’t be built: why, the build has said above')
    await pause(SECOND / 5)
  }
}
