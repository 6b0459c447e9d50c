import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { pressIfThere } from '#/ui/kit/taps/pressAtOnce.testing'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { GifPickerSheet } from './GifPickerSheet'
import '#/ui/theme.css'

const { signIn, script } = claimStandIn()
const noop = () => {}
const count = () => document.querySelectorAll('[data-gif]').length

test('GIFs load page by page, a search replaces them until it is cleared, and a failure offers another attempt', async () => {
  setLocale('en')
  await loadTexts()
  await signIn()
  await render(<GifPickerSheet open onClose={noop} onPick={noop} />)
  await expect.poll(count).toBeGreaterThan(0)
  const scrollToEnd = () => {
    document.querySelector('[data-gif]:last-child')?.scrollIntoView()
    return count()
  }
  await expect.poll(scrollToEnd).toBe(32)
  const search = page.getByRole('textbox')
  await search.fill('laugh')
  await expect.element(page.getByRole('button', { name: 'laugh', exact: true })).toBeVisible()
  await expect.poll(count).toBe(4)
  await script('trouble', { on: 'GET /gifs/search', status: 503, times: 9 })
  await search.fill('heart')
  const again = page.getByRole('button', { name: 'Try again' })
  await expect.element(again).toBeVisible()
  await script('endTroubles')
  pressIfThere(again)
  await expect.poll(count).toBe(4)
  await search.fill('')
  await expect.poll(count).toBeGreaterThan(4)
})
