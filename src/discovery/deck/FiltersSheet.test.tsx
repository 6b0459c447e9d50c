import { beforeEach, expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { DEFAULT_DECK_FILTERS, useDeckFiltersStore } from './deckFiltersStore'
import { FiltersSheet } from './FiltersSheet'
import '#/ui/theme.css'

const button = (name: string) => page.getByRole('button', { name, exact: true })
const stored = () => useDeckFiltersStore.getState().filters

function Filters({ gold }: { gold: boolean }) {
  const { filters, set } = useDeckFiltersStore()
  return (
    <FiltersSheet open value={filters} count={5} countIsAll={false} gold={gold} showDistance={false} onChange={set} onClose={() => {}} />
  )
}

beforeEach(async () => {
  setLocale('en')
  await loadTexts()
})

test('after gold membership has ended, the sheet shows what applies, and the choices return with the next membership', async () => {
  const chosen = { ...DEFAULT_DECK_FILTERS, gender: 'w', presence: 'now' } as const
  useDeckFiltersStore.setState({ filters: chosen })
  const { rerender } = await render(<Filters gold={false} />)
  const expectPressed = async (pressed: string[], others: string[]) => {
    for (const name of pressed) await expect.element(button(name)).toHaveAttribute('aria-pressed', 'true')
    for (const name of others) await expect.element(button(name)).toHaveAttribute('aria-pressed', 'false')
  }
  await expectPressed(['Everyone', 'Anyone'], ['Women', 'Online now'])
  await expect.element(button('Reset')).toBeDisabled()
  await button('Men').click()
  await button('Film').click()
  await expectPressed(['Everyone', 'Anyone', 'Film'], ['Men', 'Women', 'Online now'])
  expect(stored()).toEqual({ ...chosen, interests: ['فیلم'] })

  await rerender(<Filters gold />)
  await expectPressed(['Women', 'Online now', 'Film'], ['Everyone', 'Anyone'])
  await rerender(<Filters gold={false} />)
  await button('Reset').click()
  expect(stored()).toEqual(DEFAULT_DECK_FILTERS)
})
