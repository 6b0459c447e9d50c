/*
 * Checks on a small screen that buttons can be reached by a finger, also with letters 1.3 times as
 * large, and that the copy buttons really fill the clipboard. The first test leaves the walk to
 * `eachScreen` and the measuring to `allCanBePressed`; the second goes through `COPIES`.
 */
import { expect, test } from 'vitest'
import { sheetsHaveGone } from './app'
import { allCanBePressed } from './covered'
import { eachScreen, openAsSara } from './sara'

/** A phone of 360 × 640, without the system's bars. */
const SMALL = { width: 360, height: 568 }

test.each([1, 1.3])('on a small phone, every button can be pressed in its middle (letters × %d)', async (letters) => {
  const app = await openAsSara({ town: true, size: SMALL, letters })
  await eachScreen(app, (path) => allCanBePressed(app.page, path))
})

/** The copy buttons by page, each with the button that opens its sheet. */
const COPIES: Record<string, [opener: string, copy: string, copied: RegExp]> = {
  '/me': ['Invite your friends', 'Copy link', /https:\S+/],
  '/chess/lobby?friend=1': ['', 'Copy the invitation', /https:\S+/],
}

test('the copy buttons copy', async () => {
  const { page, context, go } = await openAsSara({ size: SMALL })
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  const press = (name: string) => page.getByRole('button', { name }).filter({ visible: true }).first().tap()
  for (const [path, [opener, copy, copied]] of Object.entries(COPIES)) {
    // Emptied before each page, because a link copied on the page before would match the same
    // pattern.
    await page.evaluate(() => navigator.clipboard.writeText(''))
    await go(path)
    if (opener) await press(opener)
    await press(copy)
    await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toMatch(copied)
    await page.keyboard.press('Escape')
    // The next page is opened only when the sheet has gone, so that it can't cover the next
    // button.
    await sheetsHaveGone(page)
  }
})
