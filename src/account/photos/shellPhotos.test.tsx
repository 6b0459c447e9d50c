/*
 * Checks how PhotoManager gets photos through the Camera plugin of the phone shell. A test sets
 * the plugin's answer with reply before it taps a button, then reads the outcome from the profile
 * store, the recorded calls or the alert. The shell and its list of calls are shared by all the
 * tests here.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { drawnPhoto } from '#/core/media/drawn.testing'
import { useProfileStore } from '../profileStore'
import { PhotoManager } from './PhotoManager'

vi.mock('#/safety/screening/screenMedia', () => ({ warmScreening() {}, screenPhoto: async () => ({ level: 'clean', score: 0 }) }))
// The shell is there before any of the app's modules.
const shell = await vi.hoisted(async () => {
  // Imported inside the callback, because vi.hoisted runs before the static imports of this module
  // are ready.
  const { installShell } = await import('../../../dev/shell/installShell')
  const { phonePlugins } = await import('../../../dev/shell/plugins')
  return installShell(phonePlugins({}))
})

beforeEach(() => {
  setLocale('en')
  useProfileStore.getState().reset()
})

test.each([
  [/^Choose from gallery./, { source: 'PHOTOS' }],
  [/^Take a photo./, { source: 'CAMERA', direction: 'FRONT' }],
])('in the shell, %s asks the camera plugin, which converts every format', async (name, options) => {
  shell.reply('Camera', 'getPhoto', { answer: { webPath: drawnPhoto(300, 400) } })
  await render(<PhotoManager />)
  await page.getByRole('button', { name }).click()
  await expect.poll(() => useProfileStore.getState().photos).toHaveLength(1)
  // Looks for the last getPhoto, because the list also holds calls from earlier tests and may hold
  // other methods.
  expect(shell.calls.findLast(({ method }) => method === 'getPhoto')).toMatchObject({ options })
})

test('a refused camera is named as the reason, and a closed one causes no message', async () => {
  await render(<PhotoManager />)
  const take = page.getByRole('button', { name: /^Take a photo./ })
  shell.reply('Camera', 'getPhoto', { error: 'User cancelled photos app' })
  await take.click()
  // Waits for the plugin call first; without this, the missing alert would prove nothing, as it
  // could simply be too early.
  await expect.poll(() => shell.calls.at(-1)?.method).toBe('getPhoto')
  expect(page.getByRole('alert').query()).toBeNull()
  shell.reply('Camera', 'getPhoto', { error: 'User denied access to camera' })
  await take.click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('Camera access is off')
})

test('on a short phone, the reason is scrolled into view', async () => {
  // The box is only 95 px high, so the message has to be scrolled to for 90% of it to be in view.
  await render(
    <div style={{ height: 95, overflow: 'auto' }}>
      <PhotoManager large />
    </div>,
  )
  shell.reply('Camera', 'getPhoto', { error: 'User denied access to camera' })
  await page.getByRole('button', { name: /^Take a photo./ }).click()
  await expect.element(page.getByRole('alert')).toBeInViewport({ ratio: 0.9 })
})
