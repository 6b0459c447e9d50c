import { expect, test } from 'vitest'
import { sheetsHaveGone, unresting } from './app'
import { eachScreen, openAsSara } from './sara'

const SMALL = { width: 360, height: 640 }

/** Runs in the page. Returns the elements that a tap on their middle doesn't reach, and what is there instead. */
function covered(): string[] {
  const pressable = 'button, a[href], input, textarea, label, [role=button], [role=switch], [role=radio], [role=tab], [role=checkbox]'
  const wanted = [...document.querySelectorAll<HTMLElement>(pressable)].filter(
    (element) =>
      element.checkVisibility({ visibilityProperty: true, opacityProperty: true }) &&
      !element.matches('[inert] *, [aria-hidden=true] *, :disabled, [tabindex="-1"]') &&
      getComputedStyle(element).pointerEvents !== 'none',
  )
  return wanted.flatMap((element) => {
    element.scrollIntoView({ block: 'center', inline: 'center', behavior: 'instant' })
    const { x, y, width, height } = element.getBoundingClientRect()
    const there = document.elementFromPoint(x + width / 2, y + height / 2)
    if (width < 2 || height < 2 || element.contains(there) || there?.closest('label')?.control === element) return []
    const name = (one?: Element | null) => one?.ariaLabel || one?.textContent?.slice(0, 40) || one?.outerHTML.slice(0, 80)
    return `${name(element)}: ${name(there)}`
  })
}

test('on a small phone, every button can be pressed in its middle', async () => {
  const app = await openAsSara({ town: true, size: SMALL, before: unresting })
  await eachScreen(app, (path) => expect.poll(() => app.page.evaluate(covered), { message: path }).toEqual([]))
})

/** The copy buttons by page, each with the button that opens its sheet. */
const COPIES: Record<string, [opener: string, copy: string, copied: RegExp]> = {
  '/me': ['Invite your friends', 'Copy link', /https:\S+/],
  '/chess/lobby?friend=1': ['', 'Copy the invitation', /https:\S+/],
}

test('the copy buttons copy', async () => {
  const { page, context, go } = await openAsSara({ size: SMALL, before: unresting })
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  const press = (name: string) => page.getByRole('button', { name }).filter({ visible: true }).first().tap()
  for (const [path, [opener, copy, copied]] of Object.entries(COPIES)) {
    await page.evaluate(() => navigator.clipboard.writeText(''))
    await go(path)
    if (opener) await press(opener)
    await press(copy)
    await expect.poll(() => page.evaluate(() => navigator.clipboard.readText())).toMatch(copied)
    await page.keyboard.press('Escape')
    await sheetsHaveGone(page)
  }
})
