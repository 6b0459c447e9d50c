import { MemoryRouter } from 'react-router'
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { handleBack } from '#/ui/navigation/backStack'
import '#/ui/theme.css'
import { ComposeScreen } from './ComposeScreen'

// The shell is there before any of the app's modules.
await vi.hoisted(async () => {
  const { installShell } = await import('../../../dev/shell/installShell')
  const { phonePlugins } = await import('../../../dev/shell/plugins')
  const photo = { id: 'heic', kind: 'photo', uri: 'data:image/heic;base64,AAAA', mime: 'image/heic', thumb: 'data:,' }
  const list = { answer: { granted: true, access: 'full', items: [photo], more: false, next: 1 } }
  return installShell(phonePlugins({ MediaRoll: { list } }))
})

const renderScreen = () =>
  render(
    <div style={{ position: 'fixed', inset: 0 }}>
      <ComposeScreen />
    </div>,
    { wrapper: MemoryRouter },
  )

test('back only ends the choice of several photos', async () => {
  setLocale('en')
  await renderScreen()
  const photo = page.getByRole('button', { name: 'Photo 1' })
  await expect.element(photo).toBeVisible()
  // The page's mouse may lie below the opening sheet. A photo that moves away from it would end the press.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  photo.element().dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
  vi.runAllTimers()
  vi.useRealTimers()
  await expect.element(page.getByText('1 selected')).toBeVisible()
  handleBack()
  await expect.element(page.getByText('1 selected')).not.toBeInTheDocument()
  await expect.element(photo).toBeVisible()
})

test('for a photo that the web view can’t open, the gallery names the picker that converts it', async () => {
  setLocale('en')
  await renderScreen()
  await page.getByRole('button', { name: 'Photo 1' }).click()
  await expect.element(page.getByRole('alert').last()).toHaveTextContent('Pick it from “Device gallery”')
  await expect.element(page.getByRole('button', { name: 'Device gallery' })).toBeVisible()
})
