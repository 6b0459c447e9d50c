import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { MINUTE } from '#/lib/time'
import { BUILT } from './build'
import { eachScreen, openAsSara } from './sara'

/** The stylesheets that load with the screens. The page's own stylesheet always comes before them. */
const FOLDER = join(BUILT, 'assets')
const NAMES = readdirSync(FOLDER).filter((name) => name.endsWith('.css') && !/^(start|index)-/.test(name))
const SHEETS = Object.fromEntries(NAMES.map((name) => [name, readFileSync(join(FOLDER, name), 'utf8')]))

/** Runs in the page. Returns what looks different once the styles of all screens are loaded, with those of this screen in reverse order. */
function changed(texts: Record<string, string>): string[] {
  const add = (text: string) => document.head.appendChild(Object.assign(document.createElement('style'), { textContent: text }))
  const elements = [...document.querySelectorAll('body *')].filter((element) => element.checkVisibility({ visibilityProperty: true }))
  // While the body isn't displayed, each element has exactly its declared styles: no sizes calculated from the layout, and no running
  // animations.
  const unplaced = add('body { display: none !important }')
  const properties = new Set(Object.values(texts).flatMap((text) => text.match(/(?<=[{;])[a-z][a-z-]*(?=:)/g) ?? []))
  const looks = () =>
    elements.flatMap((element) =>
      ['', '::before', '::after'].map((part) => {
        const style = getComputedStyle(element, part)
        return part && style.content === 'none' ? [] : [...properties].map((name) => `${name}: ${style.getPropertyValue(name)}`)
      }),
    )
  const before = looks()
  const links = [...document.querySelectorAll<HTMLLinkElement>('link[rel=stylesheet]')]
  const here = links.map(({ href }) => href.split('/').at(-1)!).filter((name) => name in texts)
  const others = Object.keys(texts).filter((name) => !here.includes(name))
  const sheets = [...here.reverse(), ...others].map((name) => add(texts[name]!))
  const after = looks()
  for (const sheet of [unplaced, ...sheets]) sheet.remove()
  const found = after.flatMap((look, k) => {
    const lines = look.filter((line, at) => line !== before[k]![at])
    return lines.length ? `${elements[Math.floor(k / 3)]!.getAttribute('class')}: ${lines.slice(0, 3).join('; ')}` : []
  })
  return [...new Set(found)]
}

/** Elements that open something, and what is visible then. */
const OPENED: Record<string, [opener: string, shown: string]> = {
  '/explore': ['.bento-tile', '.reel-column'],
  '/messages': ['.thread-row', '.bubble'],
  '/settings/profile': ['text=Date of birth', '[role=option]'],
}

test('a screen looks the same, whichever screens the user has opened before', { timeout: 5 * MINUTE }, async () => {
  const app = await openAsSara({ town: true, size: { width: 360, height: 640 } })
  const { page, origin } = app
  // The app starts anew for each screen, so that it has no styles of others.
  const go = async (path: string) => void (await page.goto(origin + path))
  const look = async (path: string) => expect.soft(await page.evaluate(changed, SHEETS), path).toEqual([])
  await eachScreen({ ...app, go }, look)
  for (const [path, [opener, shown]] of Object.entries(OPENED)) {
    await go(path)
    await page.locator(opener).filter({ visible: true }).first().tap()
    await page.locator(shown).filter({ visible: true }).first().waitFor()
    await look(`${path} ${opener}`)
  }
})
