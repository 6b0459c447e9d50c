// Generates the pictures for system notifications from the app's icon, into public/icons: `node scripts/icons.mjs`.
import { mkdirSync, readFileSync } from 'node:fs'
import { chromium } from 'playwright'
import { findChromium } from './chromium.mjs'

const icon = readFileSync('public/icon.svg', 'utf8')
/** The system uses only the badge's alpha channel, so it has the letter alone, and larger. */
const badge = icon.replace(/<rect[^>]*><circle[^>]*>/, '').replace('0 0 64 64', '7 9 46 46')

const browser = await chromium.launch({ executablePath: findChromium() })
mkdirSync('public/icons', { recursive: true })
for (const [name, size, svg] of [
  ['icon-192', 192, icon],
  ['notif-badge', 96, badge],
]) {
  const page = await browser.newPage({ viewport: { width: size, height: size } })
  await page.setContent(`<body style="margin:0">${svg.replace('<svg', '<svg style="display:block;width:100vw;height:100vh"')}`)
  await page.screenshot({ path: `public/icons/${name}.png`, omitBackground: true })
}
await browser.close()
