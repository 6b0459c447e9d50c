// `npm run walk -- STEPS SEED TROUBLE`: all are optional. To repeat one walk, pass 50 and its seed. `TROUBLE` may also name the users, such as
// `popular`.
import { spawnSync } from 'node:child_process'

const [steps = '5000', seed = '', trouble = ''] = process.argv.slice(2)
const options = ['run', '--project=unit', '--maxWorkers=1', '--disableConsoleIntercept', 'dev/walk/walk.test.ts']
const env = { ...process.env, KIVORA_WALK: steps, KIVORA_SEED: seed, KIVORA_TROUBLE: trouble }
process.exitCode = spawnSync('npx', ['vitest', ...options], { stdio: 'inherit', env }).status ?? 1
