// Takes screenshots of the app with its town: `node scripts/screenshots.mjs` takes all, and names after the command select some. `readme`
// is the picture in README.md (dev/kivora.webp); `monch`, `quiz` and `football` are the games' screenshots (remote/game/screens), as many
// as each `game.ts` says.
import { mkdirSync, writeFileSync } from 'node:fs'
import { closeBrowser, closeSheets, openPhone, openTown } from './bench/benchApp.mjs'
import { paint } from './pen.mjs'

/**
 * This quality applies to every picture written, because all of them pass through `save`.
 */
const QUALITY = 0.82
const FACE = '/people/w21.webp'
/**
 * The keys are also the list of languages that `photographGame` goes through, so a new key adds a
 * folder of game screenshots.
 */
const NAMES = { en: 'Darya', fa: 'دریا' }

/**
 * All phones share this one town and its account, and `phone` changes that account in place. So
 * phones are opened one after another, never in parallel.
 */
const town = await openTown()
const { me } = town.me
Object.assign(me, { photos: [{ id: 1, url: FACE, is_avatar: true }], avatar: FACE })
town.standIn.life.advanceTime(60)

/** A phone in this language and theme, which follow the account. `take` returns a screenshot. */
async function phone(locale, theme, look) {
  // Name and settings are set before the phone opens, so that its first load already finds them.
  town.me.name = NAMES[locale]
  me.settings = { locale, theme }
  const { context, page, open, openByTap } = await openPhone(town, { slower: 1, lang: locale, ...look })
  // `settle` is in milliseconds. The picture leaves as base64 because `save` and the README sheet
  // both put it into a data URL.
  async function take(settle = 5000) {
    await page.waitForTimeout(settle)
    return (await page.screenshot()).toString('base64')
  }
  return { page, open, openByTap, take, close: () => context.close() }
}

/**
 * The PNG goes back into a page, where `paint` turns it into WebP at the given size, so the page
 * must still be open. The path is resolved from this script's folder, not from the working
 * directory.
 */
async function save(page, png, { width, height }, file) {
  const { webp } = await page.evaluate(paint, [`data:image/png;base64,${png}`, width, height, QUALITY])
  writeFileSync(new URL(`../${file}`, import.meta.url), webp, 'base64')
}

/**
 * Each game returns its pictures in order, and their positions become the numbers in the file
 * names.
 */
const GAMES = {
  async monch({ page, open, take }) {
    await open('/ludo')
    await page.locator('.ludo-pawn').first().waitFor()
    return [await take()]
  },
  async quiz({ page, openByTap, take }) {
    await openByTap('/game?quick=1')
    // A dispatched event skips Playwright's checks before a click, such as waiting until the
    // element stops moving.
    await page.locator('.quiz-ready.is-ready').dispatchEvent('click')
    await page.locator('.quiz-answer').first().waitFor()
    return [await take(2500)]
  },
  async football({ page, openByTap, take }) {
    await openByTap('/football/lobby?again=1')
    await page.locator('.fm canvas').waitFor()
    // The two waits run in sequence, so the second picture comes about 20 s after the canvas
    // appears.
    return [await take(9000), await take(11_000)]
  },
}

async function photographGame(name) {
  town.standIn.life.start()
  const [size, scale] = [{ width: 360, height: 780 }, 1.5]
  for (const locale of Object.keys(NAMES)) {
    const folder = `remote/game/screens/${locale}`
    mkdirSync(new URL(`../${folder}`, import.meta.url), { recursive: true })
    const held = await phone(locale, 'dark', { size, scale })
    // 360 × 780 at a scale of 1.5 is saved as 540 × 1170.
    const large = { width: size.width * scale, height: size.height * scale }
    for (const [k, png] of (await GAMES[name](held)).entries()) await save(held.page, png, large, `${folder}/${name}-${k + 1}.webp`)
    await held.close()
  }
}

/** Each path with the element that must exist before the screenshot. */
const SCREENS = { '/': '[data-depth="0"] img', '/explore': '.bento-tile img', '/game': '.game-art, img', '/ludo': '.ludo-pawn' }

async function photographApp() {
  const [size, gap, places] = [{ width: 390, height: 844 }, 30, Object.entries(SCREENS)]
  const shots = []
  for (const look of [
    ['en', 'dark'],
    ['fa', 'light'],
  ]) {
    const held = await phone(...look, { size })
    await closeSheets(held.page)
    for (const [path, sign] of places) {
      await held.open(path)
      await held.page.locator(sign).first().waitFor()
      await held.page.waitForTimeout(5000)
      // An open dialog would cover the screen, so this checks each second until none is left.
      while (await held.page.getByRole('dialog').count()) await held.page.waitForTimeout(1000)
      shots.push(await held.take(2500))
    }
    await held.close()
  }
  // Four screens give 4 × (390 + 30) + 30 = 1710 pixels of width. The 2 stands for the two looks
  // above, one row each: 2 × (844 + 30) + 30 = 1778.
  const sheet = { width: places.length * (size.width + gap) + gap, height: 2 * (size.height + gap) + gap }
  const { page } = await openPhone(town, { slower: 1, size: sheet })
  await page.setContent(
    `<body style="margin:0;padding:${gap}px;display:grid;gap:${gap}px;grid-template-columns:repeat(${places.length},1fr);background:#0d0a1f">
    ${shots.map((shot) => `<img style="width:100%;border-radius:36px" src="data:image/png;base64,${shot}">`).join('')}`,
  )
  await save(page, (await page.screenshot()).toString('base64'), sheet, 'dev/kivora.webp')
}

const chosen = process.argv.slice(2)
const isChosen = (name) => !chosen.length || chosen.includes(name)
if (isChosen('readme')) await photographApp()
// Going through `GAMES` and not through `chosen` keeps the order fixed and ignores unknown names.
for (const name of Object.keys(GAMES).filter(isChosen)) await photographGame(name)
await closeBrowser()
town.close()
