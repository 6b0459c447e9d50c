import { StrictMode } from 'react'
import { expect, onTestFinished, test, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { LOCALES, setLocale } from '#/core/i18n/locale'
import { GROUPS, Kit } from './Kit'

const renderKit = (only: string[]) =>
  render(
    <StrictMode>
      <Kit only={only} />
    </StrictMode>,
  )

test('the page lists its groups', async () => {
  const page = await renderKit([])
  for (const { name } of GROUPS) await expect.element(page.getByRole('link', { name, exact: true })).toBeVisible()
})

test.each(GROUPS.flatMap(({ name }) => LOCALES.map((locale) => [name, locale] as const)))(
  'group %s renders in %s',
  async (name, locale) => {
    const fault = vi.spyOn(console, 'error')
    onTestFinished(() => fault.mockRestore())
    setLocale(locale)
    const page = await renderKit([name])
    await expect.element(page.getByRole('heading', { level: 2 }).first()).toBeVisible()
    await page.unmount()
    expect(fault.mock.calls).toEqual([])
  },
)
