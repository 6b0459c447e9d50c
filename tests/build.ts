import { execFileSync } from 'node:child_process'
import { join } from 'node:path'

/** Where the flows find the app: beside `dist/`, which belongs to whoever builds a release. `KIVORA_BUILT` names a folder that is up to date. */
export const BUILT = process.env.KIVORA_BUILT ?? join(import.meta.dirname, '../.flow')

/** The flows run against what a phone gets: the app as it ships. A process of its own, since the test runner's would build React's development version. */
export default function setup(): void {
  if (process.env.KIVORA_BUILT) return
  const env = { ...process.env, NODE_ENV: 'production' }
  execFileSync('npx', ['vite', 'build', '--mode', 'trial', '--outDir', BUILT, '--emptyOutDir', '--logLevel', 'error'], {
    env,
    stdio: 'inherit',
  })
}
