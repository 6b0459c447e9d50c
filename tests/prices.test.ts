/*
 * Visits Sara's screens and two sheets with prices, collects what a screen reader would say beside
 * each visible currency picture, and expects the word coin or gem in it. spokenSums is sent into
 * the page, so it can use nothing from this module. The results are kept by place, which then
 * labels a price that fails.
 */
import { expect, test } from 'vitest'
import { sheetsHaveGone } from './app'
import { eachScreen, openAsSara } from './sara'

/** Runs in the page. Returns what a screen reader says for each number next to the picture of a currency. */
function spokenSums(): string[] {
  function spoken(node: Node): string {
    if (!(node instanceof Element)) return node.nodeValue ?? ''
    if (node.ariaHidden === 'true') return ''
    // A label replaces the content of its element, so the children count only where there is none.
    return node.ariaLabel || Array.from(node.childNodes, spoken).join(' ')
  }
  const pictures = document.querySelectorAll('img[src^="/wallet/coin"], img[src^="/wallet/diamond"], img[src^="/wallet/gems"]')
  return Array.from(pictures).flatMap((picture) => {
    // The number may stand beside the picture or one level further out; the nearer element with a
    // digit wins.
    const around = [picture.parentElement!, picture.parentElement!.parentElement!]
    const row = around.find(({ textContent }) => /\d/.test(textContent))
    if (!row?.checkVisibility({ visibilityProperty: true }) || row.closest('[inert]')) return []
    // Inside a labelled button or image, the label is heard instead of the row.
    const named = row.closest('button[aria-label], [role=img][aria-label]') ?? row
    return spoken(named).replace(/\s+/g, ' ').trim()
  })
}

/** Sheets with prices: the path of their screen, and the button that opens them. */
const SHEETS: readonly (readonly [path: string, opener: string])[] = [
  ['/u/PERSON', 'Gift'],
  ['/settings/profile', 'Username'],
]

test('screen readers hear the currency of every price and prize', async () => {
  const app = await openAsSara({ town: true })
  const { page, go, standIn, me } = app
  const heard: Record<string, string[]> = {}
  const listen = async (place: string) => {
    heard[place] = await page.evaluate(spokenSums)
  }
  await eachScreen(app, listen)
  const person = [...standIn.world.users.keys()].find((id) => id !== me.id)
  for (const [path, opener] of SHEETS) {
    await go(path.replace('PERSON', String(person)))
    await page.getByRole('button', { name: opener }).filter({ visible: true }).first().tap()
    // Without this wait, the sheet could be read before its prices are there.
    await page.getByRole('dialog').locator('img[src^="/wallet/diamond"]').first().waitFor()
    await listen(`${path} ${opener}`)
    await page.keyboard.press('Escape')
    await sheetsHaveGone(page)
  }
  const all = Object.entries(heard).flatMap(([place, sums]) => sums.map((sum) => `${place}: ${sum}`))
  expect(all.filter((price) => !/coin|gem/i.test(price))).toEqual([])
  // An empty list would pass the check above, so this makes sure that enough sums were heard.
  expect(all.length).toBeGreaterThan(50)
})
