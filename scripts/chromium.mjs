// Finds the browser for the tests. As a command, it installs one if necessary.
import { execFileSync, spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { pathToFileURL } from 'node:url'

const NAMES = ['chromium', 'google-chrome', 'google-chrome-stable', 'chromium-browser', 'chrome']
const BARE = 'chromium-headless-shell'

function findOnPath(names) {
  for (const folder of (process.env.PATH ?? '').split(delimiter))
    for (const name of names) if (folder && existsSync(join(folder, name))) return join(folder, name)
}

/** The headless build of the same browser, if there is one, because it needs less memory and CPU. It can't show notifications. */
export const findBareChromium = () => (!process.env.CHROME_PATH && findOnPath([BARE])) || findChromium()

export function findChromium() {
  const set = process.env.CHROME_PATH
  if (set) return existsSync(set) ? set : undefined
  const found = findOnPath(NAMES)
  if (found) return found
  const mac = '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome'
  return existsSync(mac) ? mac : undefined
}

function install() {
  const root = process.getuid?.() === 0
  if (!root || !existsSync('/usr/bin/apt-get')) return
  console.log('No Chromium found: installing the Debian packages "chromium" and "chromium-headless-shell".')
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  execFileSync('apt-get', ['update', '-qq'], { stdio: 'inherit', env })
  spawnSync('apt-get', ['install', '-y', '-qq', '--no-install-recommends', 'chromium', BARE], {
    stdio: ['ignore', 'ignore', 'inherit'],
    env,
  })
}

if (process.argv[1] && import.meta.url === pathToFileURL(process.argv[1]).href) {
  if (!findChromium()) install()
  if (!findChromium()) {
    console.error('The tests need a browser: install Chromium or Google Chrome, or set CHROME_PATH to its program.')
    process.exit(1)
  }
}
