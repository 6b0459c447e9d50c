// Simulates a new user's first ten minutes in the town, and lists everything that appeared by itself: when, and what it covered. Run `npm
// start` in one terminal and `node scripts/firstMinutes.mjs [ADDRESS] [MINUTES]` in another.
import { chromium } from 'playwright'
import { findChromium } from './chromium.mjs'

/**
 * Plays a guest's first session in a phone-sized browser and reports the overlays that opened
 * without a tap. A watcher injected into the page collects them in window.came; look empties that
 * list into seen, prints each entry and dismisses what needs an answer, and until repeats look and
 * one action up to a given minute. The script signs up first, then visits the areas in turn and
 * prints the totals. The watcher must be in place before the page loads, because the later steps
 * read its list.
 */
const [origin = 'http://localhost:5173', minutes = '10'] = process.argv.slice(2)
const MINUTE = 60_000

/** Runs in the page: records each sheet, notice and question that no tap has opened. */
function watch() {
  // Until the first tap, at is 0, the origin of performance.now(), so waits count from the page
  // load and there is no box to cover.
  const touch = { at: 0, what: '', box: null }
  const nameOf = (element) => (element?.closest('button, a, [role], input')?.textContent || element?.tagName || '').trim().slice(0, 30)
  addEventListener(
    'pointerdown',
    ({ target }) => {
      const isPage = target === document.body
      const box = isPage ? null : target.getBoundingClientRect()
      Object.assign(touch, { at: performance.now(), what: isPage ? 'the way here' : nameOf(target), box })
    },
    true,
  )
  window.came = []
  // Each element is reported at most once, even if its text changes later; weak references let
  // removed ones be freed.
  const known = new WeakSet()
  const words = (element) => element.textContent.replace(/\s+/g, ' ').trim().slice(0, 90)
  setInterval(() => {
    // Document queries don't look into shadow roots, so those of the body's direct children are
    // searched one by one.
    const questions = [...document.body.children].flatMap(({ shadowRoot }) => [
      ...(shadowRoot?.querySelectorAll('[role=alertdialog]') ?? []),
    ])
    const notices = document.querySelectorAll('[role=status][data-heard] .glass')
    for (const element of [...document.querySelectorAll('[role=dialog]'), ...notices, ...questions]) {
      if (known.has(element) || !words(element)) continue
      // Marking comes before the time check, so a sheet opened by a tap isn't reported once its
      // first second has passed. Elements without text stay unmarked and are looked at again.
      known.add(element)
      const since = performance.now() - touch.at
      // The result of a tap takes a moment.
      if (since < 1000) continue
      const [mine, theirs] = [element.getBoundingClientRect(), touch.box]
      const covers = theirs && mine.top < theirs.bottom && mine.bottom > theirs.top && mine.left < theirs.right && mine.right > theirs.left
      window.came.push({
        kind: element.matches('.glass') ? 'notice' : element.matches('[role=dialog]') ? 'sheet' : 'question',
        says: words(element),
        place: location.pathname,
        last: `${(since / 1000).toFixed(1)} s after “${touch.what}”${covers ? ', which it covers' : ''}`,
      })
    }
  }, 100)
}

const browser = await chromium.launch({ executablePath: findChromium(), args: ['--disable-background-networking'] })
const context = await browser.newContext({ viewport: { width: 360, height: 640 }, hasTouch: true, isMobile: true, locale: 'en-GB' })
const page = await context.newPage()
page.setDefaultTimeout(60_000)
// Runs in every new document before its own scripts, so a reload starts with an empty list.
await page.addInitScript(watch)
await page.goto(`${origin}/?shell`)

const start = Date.now()
const seen = []
const clock = () => {
  // Rounding before the split avoids 1:60: 119.6 seconds become 120 and print as 2:00.
  const s = Math.round((Date.now() - start) / 1000)
  return `${Math.floor(s / 60)}:${String(s % 60).padStart(2, '0')}`
}
const wait = (ms) => page.waitForTimeout(ms)

/** Logs what has appeared, and closes it like a user who has read it. */
async function look() {
  // splice(0) returns and empties the list in one step, so no entry is logged twice. A failed
  // evaluation counts as nothing seen.
  const came = await page.evaluate(() => window.came.splice(0)).catch(() => [])
  for (const event of came) {
    seen.push(event)
    console.log(`${clock()}  ${event.kind.padEnd(8)} on ${event.place.padEnd(12)} ${event.last}\n      ${event.says}`)
    if (event.kind === 'notice') continue
    await wait(4000)
    if (event.kind === 'question') await page.getByRole('button', { name: 'Allow', exact: true }).tap()
    else await page.keyboard.press('Escape')
    await wait(600)
  }
}
/** Acts every few seconds until the given minute. */
async function until(minute, every, act = async () => {}) {
  // Minutes count from start, not from this call, so until(4) after until(3) lasts about one. With
  // a limit of 2, later loops end at once, though the navigation between them still happens.
  while (Date.now() - start < Math.min(minute, Number(minutes)) * MINUTE) {
    await look()
    await act().catch(() => {})
    await wait(every)
  }
}
/**
 * The short timeout replaces the page's 60 seconds, so a missing button costs two seconds and
 * until carries on.
 */
const tap = (name) => page.getByRole('button', { name, exact: true }).filter({ visible: true }).first().tap({ timeout: 2000 })
/** Navigates like a link inside the app. */
const goTo = (path) =>
  page.evaluate(async (to) => {
    // Marks the navigation as a touch on the body, so sheets that open with the new page within a
    // second aren't counted as coming by themselves.
    document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
    await (await import('/src/notifications/navigateTo.ts')).navigateTo(to)
  }, path)

await page.getByRole('button', { name: 'Quick start as a guest' }).tap()
const steps = page.getByRole('region', { name: 'Your profile so far' })
const next = () => steps.locator('footer button').first().tap()
await steps.getByRole('textbox').first().fill('Niloufar')
await next()
await steps.getByRole('listbox').first().getByRole('option').nth(1).tap()
await steps.getByRole('button', { name: 'Woman', exact: true }).tap()
await next()
await steps.getByRole('button', { name: 'Avatar' }).first().tap()
await next()
for (const name of ['Books', 'Food', 'Travel']) await steps.getByRole('button', { name, exact: true }).tap()
await next()
await steps.getByRole('button', { name: /Choose a city/ }).tap()
await page.getByRole('dialog').getByRole('button', { name: 'Tehran', exact: true }).tap()
await next()

// The sign-in sheet is expected.
await page.evaluate(() => window.came.splice(0, 1))
console.log(`${clock()}  --- the cards`)
await until(3, 2500, () => tap('Like'))
console.log(`${clock()}  --- the chats`)
await goTo('/messages')
await until(4, 3000)
console.log(`${clock()}  --- a post is made`)
await goTo('/post/new')
await until(5, 3000)
console.log(`${clock()}  --- a game against the house`)
await goTo('/ludo')
await until(7, 1500, () => page.locator('.ludo-die, [aria-label*="Roll"]').first().tap({ timeout: 500 }))
console.log(`${clock()}  --- the own page`)
await goTo('/me')
await until(8, 3000)
console.log(`${clock()}  --- the cards again`)
await goTo('/')
await until(10, 2500, () => tap('Like'))

const count = (kind) => seen.filter((event) => event.kind === kind).length
/**
 * Relies on the wording that watch puts into last; change both together.
 */
const covered = seen.filter(({ last }) => last.includes('covers')).length
console.log(
  `\n${count('sheet')} sheets, ${count('notice')} notices and ${count('question')} questions came by themselves; ${covered} covered what was touched last.`,
)
await browser.close()
