import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { MINUTE } from '#/lib/time'
import { unresting } from './app'
import { openAsSara } from './sara'

/** In another language nothing is found by its name, so this comes last, and first after the restart. */
const LOOK = '/settings/look'
/** Where something is chosen that stays so, and what opens the sheet that it is in. */
const PLACES: readonly (readonly [path: string, opener?: string])[] = [
  ['/settings/sound'],
  ['/settings/privacy'],
  ['/settings/notifications'],
  ['/messages/settings'],
  ['/messages/settings', 'Colour and backdrop'],
  ['/', 'Filter'],
  ['/explore', 'Explore settings'],
  ['/chess/lobby'],
  ['/nard/lobby'],
  [LOOK],
]

/** What can be chosen on the open page, and how it stands. */
const choices = (page: Page) =>
  page.locator('[role=switch], [role=tab], [aria-pressed], input[type=range]').evaluateAll((all) => {
    // The side that one plays at chess is for one game.
    const others = '[inert], [aria-hidden=true], [aria-disabled=true], [aria-label="Your pieces"]'
    const found = (all as HTMLInputElement[]).filter((one) => one.checkVisibility({ visibilityProperty: true }) && !one.closest(others))
    const groups = found.map((one) => (one.matches('[role=tab], [aria-pressed]') ? one.parentElement : one))
    return found.map((one, place) => {
      one.dataset.place = String(place)
      const name = one.ariaLabel || document.createTreeWalker(one, NodeFilter.SHOW_TEXT).nextNode()?.nodeValue
      const now = one.ariaChecked ?? one.ariaSelected ?? one.ariaPressed ?? one.value
      return { place, group: groups.indexOf(groups[place]!), name, now, isFull: one.value === one.max }
    })
  })
const standing = async (page: Page) => (await choices(page)).map(({ name, now }) => `${name}: ${now}`)

/** Of what stands together, such as the chips of a row, one is chosen that wasn't. */
async function chooseOthers(page: Page): Promise<void> {
  const all = await choices(page)
  // From the end: without the first there may be no others.
  for (const group of [...new Set(all.map((one) => one.group))].reverse()) {
    const own = all.filter((one) => one.group === group)
    const { place, now, isFull } = own.find((one) => one.now === 'false') ?? own[0]!
    const control = page.locator(`[data-place="${place}"]`)
    if (now === 'true' || now === 'false') await control.tap()
    else await control.press(isFull ? 'ArrowLeft' : 'ArrowRight')
    if ((await choices(page)).length < all.length) await control.tap()
  }
}

test('what somebody has chosen is so after a restart, without a network too', { timeout: 10 * MINUTE }, async () => {
  const { page, origin, me } = await openAsSara({ town: true, before: unresting })
  Object.assign(me.me, { gold_until: Date.now() + 9e8, place: { mode: 'manual', city_id: 1 } })
  const open = async ([path, opener]: (typeof PLACES)[number]) => {
    await page.goto(origin + path)
    if (opener) {
      await page.getByRole('button', { name: opener }).filter({ visible: true }).first().tap()
      await page.getByRole('dialog').waitFor()
    }
    await expect.poll(() => choices(page)).not.toEqual([])
  }

  const chosen = new Map<unknown, string[]>()
  for (const place of PLACES) {
    await open(place)
    const before = await standing(page)
    await chooseOthers(page)
    // The other language shows when its texts have come.
    if (place[0] === LOOK) await page.getByText('تاریک', { exact: true }).waitFor()
    chosen.set(place, await standing(page))
    expect(chosen.get(place)).not.toEqual(before)
  }
  await page.route('**/v1/**', (route) => route.abort())
  for (const place of [...PLACES].reverse()) {
    await open(place)
    await expect.poll(() => standing(page), { message: place.join(' ') }).toEqual(chosen.get(place))
    if (place[0] === LOOK) await page.getByRole('tab', { name: 'English' }).tap()
  }
})
