// Photographs the town for the top of README.md: `node scripts/readmePicture.mjs` writes dev/kivora.webp.
import { writeFileSync } from 'node:fs'
import { closeBrowser, closeSheets, openPhone, openTown } from './bench/benchApp.mjs'
import { paint } from './pen.mjs'

const PHONE = { width: 390, height: 844 }
const GAP = 30
const QUALITY = 0.82

/** Where each phone stands, and what has to be there before it is photographed. */
const SCREENS = [
  ['/', '[data-depth="0"] img'],
  ['/explore', '.bento-tile img'],
  ['/game', 'main img, section img'],
  ['/ludo', '.ludo-pawn'],
]

const LOOKS = [
  { locale: 'en', theme: 'dark', name: 'Niloufar' },
  { locale: 'fa', theme: 'light', name: 'نیلوفر' },
]

const town = await openTown()
const { me } = town.me
const face = '/people/w24.webp'
Object.assign(me, { photos: [{ id: 1, url: face, is_avatar: true }], avatar: face })
town.standIn.life.step(60)
const shots = []
// Takes the name out, so that the settings hold just the language and the theme.
for (const { name, ...settings } of LOOKS) {
  town.me.name = name
  // The phone follows the account.
  me.settings = settings
  const { context, page, open } = await openPhone(town, { slower: 1, lang: settings.locale, size: PHONE })
  for (const [path, sign] of SCREENS) {
    await open(path)
    // The first match is enough to go on; the pause after it gives the rest time to appear. Sheets
    // are closed after that pause, so that one which opened meanwhile goes too, and the last
    // second lets it leave.
    await page.locator(sign).first().waitFor()
    await page.waitForTimeout(5000)
    await closeSheets(page)
    await page.waitForTimeout(1000)
    shots.push((await page.screenshot()).toString('base64'))
  }
  await context.close()
}

/**
 * The shots are in order of look, then screen, and the grid fills row by row, so each look gets a
 * row: 8 shots in 4 columns make 2 rows.
 */
const [columns, rows] = [SCREENS.length, shots.length / SCREENS.length]
/**
 * The extra gap closes the far edge. The width is 4 × 420 + 30 = 1710, which leaves each column
 * exactly the 390 of a phone.
 */
const size = { width: columns * (PHONE.width + GAP) + GAP, height: rows * (PHONE.height + GAP) + GAP }
const { page } = await openPhone(town, { slower: 1, size })
await page.setContent(
  `<body style="margin:0;padding:${GAP}px;display:grid;gap:${GAP}px;grid-template-columns:repeat(${columns},1fr);background:#0d0a1f">
  ${shots.map((shot) => `<img style="width:100%;border-radius:36px" src="data:image/png;base64,${shot}">`).join('')}`,
)
const sheet = (await page.screenshot()).toString('base64')
const { webp } = await page.evaluate(paint, [`data:image/png;base64,${sheet}`, size.width, size.height, QUALITY])
writeFileSync(new URL('../dev/kivora.webp', import.meta.url), webp, 'base64')
await closeBrowser()
town.close()
