import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setPerfMode } from '#/core/device/perfMode'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { useProgressStore } from '#/rewards/level/progressStore'
import { EndToy } from './EndHero'
import { EndScreen } from './EndScreen'
import { LeaveSheet } from './LeaveSheet'
import '#/ui/theme.css'

beforeEach(async () => {
  setLocale('en')
  await loadTexts()
})
afterEach(() => void setPerfMode('full'))

const again = vi.fn()
const end = (before: number | null, gained: number) => (
  <EndScreen
    outcome="win"
    hero={<EndToy src="/toys/trophy.webp" />}
    word="You won"
    coins={50}
    xp={{ before, gained }}
    buttons={{ main: { label: 'Again', onClick: again }, leave: { label: 'Back', onClick: () => {} } }}
  />
)
/** The visible fill of the bar, in percent. */
function filled(): number {
  const bar = document.querySelector('.end-bar')!.getBoundingClientRect()
  const fill = document.querySelector('.end-bar > span')!.getBoundingClientRect()
  return Math.round(((Math.min(fill.right, bar.right) - Math.max(fill.left, bar.left)) / bar.width) * 100)
}

test.each(['full', 'lite'] as const)('a gain across several levels ends in the last one (%s)', async (mode) => {
  setPerfMode(mode)
  // Level 2 starts at 100, level 3 at 300, level 4 at 600.
  await render(end(100, 650))
  await expect.element(page.getByText('You reached level 4')).toBeVisible()
  await expect.element(page.getByText('250 XP to the next level')).toBeVisible()
  // Without animation, the final values show at once.
  if (mode === 'lite') expect([page.getByText('+650').query() !== null, filled()]).toEqual([true, 38])
  await expect.element(page.getByText('+650')).toBeVisible()
  await expect.element(page.getByText('+50', { exact: true })).toBeVisible()
  await expect.poll(filled).toBe(38)
  await expect.element(page.getByRole('heading', { name: 'You won' })).toHaveFocus()
  await page.getByRole('button', { name: 'Again' }).click()
  expect(again).toHaveBeenCalled()
})

test('the result of an earlier match claims no new level', async () => {
  setPerfMode('lite')
  useProgressStore.setState({ xp: 310 })
  await render(end(null, 20))
  await expect.element(page.getByText('+20')).toBeVisible()
  await expect.element(page.getByText('290 XP to the next level')).toBeVisible()
  expect(page.getByText('You reached').query()).toBeNull()
})

test('at the highest level the bar is full, and in Persian it fills from the right', async () => {
  setPerfMode('lite')
  setLocale('fa')
  await render(end(1_017_000, 40))
  await expect.element(page.getByText('به بالاترین سطح رسیده‌اید')).toBeVisible()
  const [bar, fill] = ['.end-bar', '.end-bar > span'].map((found) => document.querySelector(found)!.getBoundingClientRect())
  expect(fill!.right).toBeGreaterThanOrEqual(bar!.right)
})

test('the leave sheet offers staying first, and stays open until a slow way out has finished', async () => {
  const close = vi.fn()
  let done = () => {}
  const resign = () => new Promise<void>((resolve) => (done = resolve))
  const ways = [{ label: 'Resign', loses: true, onClick: resign }]
  await render(<LeaveSheet open onClose={close} title="Leave?" stay="Keep playing" ways={ways} />)
  const buttons = page.getByRole('dialog').getByRole('button')
  expect(buttons.elements().map(({ textContent }) => textContent)).toEqual(['Keep playing', 'Resign'])
  await buttons.nth(1).click()
  await expect.element(buttons.nth(0)).toBeDisabled()
  expect(close).not.toHaveBeenCalled()
  done()
  await vi.waitFor(() => expect(close).toHaveBeenCalledOnce())
})
