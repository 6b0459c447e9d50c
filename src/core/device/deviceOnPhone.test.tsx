import { expect, test, vi } from 'vitest'
import { page as browser } from 'vitest/browser'
import { renderHook } from 'vitest-browser-react'
import { useKeyboardInsets } from './keyboard'
import { usePermission } from './permissions'
import { watchTheme } from './systemBars'

// The native shell must exist before the app's modules load.
const shell = await vi.hoisted(async () => {
  const { installShell } = await import('../../../dev/shell/installShell')
  const { phonePlugins } = await import('../../../dev/shell/plugins')
  return installShell(phonePlugins({ Camera: { checkPermissions: { answer: { camera: 'denied' } } } }))
})

const page = document.documentElement

test('the phone’s bars follow the theme, and their icons change only when necessary', async () => {
  page.style.setProperty('--kv-bg', '#123456')
  page.dataset.theme = 'dark'
  const stop = watchTheme()
  page.dataset.theme = 'dark'
  await vi.waitFor(() => expect(shell.calls.length).toBe(3))
  page.dataset.theme = 'light'
  await vi.waitFor(() => expect(shell.calls.length).toBe(5))
  stop()
  expect(shell.calls.map(({ options }) => options)).toEqual(['#123456', { style: 'DARK' }, '#123456', '#123456', { style: 'LIGHT' }])
})

test('a permission granted in the system settings shows when the user returns', async () => {
  const { result } = await renderHook(() => usePermission('camera'))
  await vi.waitFor(() => expect(result.current.state).toBe('blocked'))
  shell.reply('Camera', 'checkPermissions', { answer: { camera: 'granted' } })
  document.dispatchEvent(new Event('visibilitychange'))
  await vi.waitFor(() => expect(result.current.state).toBe('granted'))
})

test('the keyboard inset excludes the height that the phone has already removed from the page', async () => {
  await browser.viewport(390, 844)
  const { unmount } = await renderHook(useKeyboardInsets)
  const overlap = () => page.style.getPropertyValue('--kv-kb')
  shell.emit('Keyboard', 'keyboardWillShow', { keyboardHeight: 299.6 })
  await vi.waitFor(() => expect(overlap()).toBe('300px'))
  await browser.viewport(390, 544)
  await vi.waitFor(() => expect(overlap()).toBe('0px'))
  expect(page.hasAttribute('data-kb')).toBe(true)
  expect(page.style.getPropertyValue('--kv-vh')).toBe('544px')
  expect(page.style.getPropertyValue('--kv-shrunk')).toBe('300px')
  shell.emit('Keyboard', 'keyboardWillHide')
  await vi.waitFor(() => expect(page.hasAttribute('data-kb')).toBe(false))
  await unmount()
  expect(shell.listening('Keyboard', 'keyboardWillShow')).toBe(0)
})

test('the page gets its place back from a keyboard whose closing isn’t reported', async () => {
  await browser.viewport(390, 844)
  const { unmount } = await renderHook(useKeyboardInsets)
  shell.emit('Keyboard', 'keyboardWillShow', { keyboardHeight: 300 })
  await browser.viewport(390, 544)
  await vi.waitFor(() => expect(page.style.getPropertyValue('--kv-shrunk')).toBe('300px'))
  await browser.viewport(390, 844)
  await vi.waitFor(() => expect(page.hasAttribute('data-kb')).toBe(false))
  expect(page.style.getPropertyValue('--kv-kb')).toBe('0px')
  await unmount()
})

test('a keyboard that covers the page may report its height late, and the user may move the page under it', async () => {
  await browser.viewport(390, 844)
  const { unmount } = await renderHook(useKeyboardInsets)
  const overlap = () => page.style.getPropertyValue('--kv-kb')
  shell.emit('Keyboard', 'keyboardWillShow', { keyboardHeight: 0 })
  shell.emit('Keyboard', 'keyboardDidShow', { keyboardHeight: 300 })
  await vi.waitFor(() => expect(overlap()).toBe('300px'))
  vi.spyOn(VisualViewport.prototype, 'height', 'get').mockReturnValue(544)
  vi.spyOn(VisualViewport.prototype, 'offsetTop', 'get').mockReturnValue(100)
  visualViewport!.dispatchEvent(new Event('scroll'))
  await vi.waitFor(() => expect(overlap()).toBe('200px'))
  vi.restoreAllMocks()
  shell.emit('Keyboard', 'keyboardWillHide')
  await vi.waitFor(() => expect(overlap()).toBe('0px'))
  await unmount()
})

test.each([
  { shrinks: true, reports: 'before' },
  { shrinks: true, reports: 'after' },
  { shrinks: false, reports: 'before' },
  { shrinks: false, reports: 'after' },
])('a phone is turned with an open keyboard (shrinks the page: $shrinks, reports its new height $reports the turn)', async (phone) => {
  const size = () => ['--kv-kb', '--kv-vh', '--kv-shrunk'].map((name) => Number.parseInt(page.style.getPropertyValue(name), 10))
  const reportKeyboard = (keyboardHeight: number) => shell.emit('Keyboard', 'keyboardWillShow', { keyboardHeight })
  const resize = (width: number, height: number, keyboard: number) => browser.viewport(width, phone.shrinks ? height - keyboard : height)
  await browser.viewport(390, 844)
  const { unmount } = await renderHook(useKeyboardInsets)
  reportKeyboard(300)
  await resize(390, 844, 300)
  await vi.waitFor(() => expect(size()).toEqual(phone.shrinks ? [0, 544, 300] : [300, 844, 0]))
  expect(page.hasAttribute('data-kb-low')).toBe(false)

  if (phone.reports === 'before') reportKeyboard(200)
  await resize(844, 390, 200)
  if (phone.reports === 'after') reportKeyboard(200)
  await vi.waitFor(() => expect(size()).toEqual(phone.shrinks ? [0, 190, 200] : [200, 390, 0]))
  expect(page.hasAttribute('data-kb-low')).toBe(true)

  // The user closes the keyboard and opens it again before the page has its new size.
  shell.emit('Keyboard', 'keyboardWillHide')
  await vi.waitFor(() => expect(page.hasAttribute('data-kb')).toBe(false))
  reportKeyboard(200)
  await vi.waitFor(() => expect(size()).toEqual(phone.shrinks ? [0, 190, 200] : [200, 390, 0]))

  shell.emit('Keyboard', 'keyboardWillHide')
  await resize(844, 390, 0)
  await vi.waitFor(() => expect(size()).toEqual([0, 390, 0]))
  expect(page.hasAttribute('data-kb-low')).toBe(false)
  await unmount()
})
