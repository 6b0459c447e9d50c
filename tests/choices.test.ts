import type { Page } from 'playwright'
import { expect, test } from 'vitest'
import { MINUTE } from '#/lib/time'
import { openAsSara } from './sara'

/** In another language, nothing can be found by its name. So this page comes last, and first after the restart. */
const LOOK = '/settings/look'
/** The pages with choices that persist, each with the button that opens its sheet. */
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

/** The choices on the open page, with their current values. */
const choices = (page: Page) =>
  page.locator('[role=switch], [role=tab], [aria-pressed], input[type=range]').evaluateAll((all) => {
    // The side in chess is chosen for one game only.
    const others = '[inert], [aria-hidden=true], [aria-disabled=true], [aria-label="Your pieces"]'
    const found = (all as HTMLInputElement[]).filter(
      (control) => control.checkVisibility({ visibilityProperty: true }) && !control.closest(others),
    )
    const groups = found.map((control) => (control.matches('[role=tab], [aria-pressed]') ? control.parentElement : control))
    return found.map((control, place) => {
      control.dataset.place = String(place)
      const name = control.ariaLabel || document.createTreeWalker(control, NodeFilter.SHOW_TEXT).nextNode()?.nodeValue
      const now = control.ariaChecked ?? control.ariaSelected ?? control.ariaPressed ?? control.value
      return { place, group: groups.indexOf(groups[place]!), name, now, isFull: control.value === control.max }
    })
  })
const standing = async (page: Page) => (await choices(page)).map(({ name, now }) => `${name}: ${now}`)

/** Chooses another option in each group, such as the chips of a row. */
async function chooseOthers(page: Page): Promise<void> {
  const all = await choices(page)
  // From the end, because the others may disappear without the first one.
  for (const group of [...new Set(all.map((control) => control.group))].reverse()) {
    const own = all.filter((control) => control.group === group)
    const { place, now, isFull } = own.find((control) => control.now === 'false') ?? own[0]!
    const control = page.locator(`[data-place="${place}"]`)
    if (now === 'true' || now === 'false') await control.tap()
    else await control.press(isFull ? 'ArrowLeft' : 'ArrowRight')
    if ((await choices(page)).length < all.length) await control.tap()
  }
}

test('the user’s choices persist after a restart, even without a network', { timeout: 10 * MINUTE }, async () => {
  const { page, origin, me } = await openAsSara({ town: true })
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
    // The other language appears when its texts have loaded.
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
