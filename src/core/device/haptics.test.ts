import { expect, test, vi } from 'vitest'
import { startInBrowser, startOnPhone } from '../../../dev/shell/surroundings'

const vibrate = vi.fn()

test('a phone plays its built-in effects, and vibrates in a pattern only for messages', async () => {
  const shell = startOnPhone({}, { vibrate })
  const { haptic } = await import('./haptics')
  haptic()
  haptic('error')
  expect(vibrate).not.toHaveBeenCalled()
  haptic('message')
  expect(vibrate).toHaveBeenCalledExactlyOnceWith([22, 70, 22])
  expect(shell.calls).toEqual([
    { plugin: 'Haptics', method: 'impact', options: { style: 'LIGHT' } },
    { plugin: 'Haptics', method: 'notification', options: { type: 'ERROR' } },
  ])
})

test('nothing happens if haptics are off or the plugin is missing', async () => {
  vibrate.mockClear()
  startOnPhone({ Haptics: null }, { vibrate })
  const onPhone = await import('./haptics')
  onPhone.haptic('message')

  startInBrowser({ vibrate })
  const { haptic, setHapticsEnabled } = await import('./haptics')
  setHapticsEnabled(false)
  haptic('success')
  expect(vibrate).not.toHaveBeenCalled()
  setHapticsEnabled(true)
  haptic('success')
  expect(vibrate).toHaveBeenCalledExactlyOnceWith([10, 40, 14])
})

test('a failing plugin causes no errors', async () => {
  startOnPhone({ Haptics: { impact: { error: 'no motor' } } })
  const { haptic } = await import('./haptics')
  expect(() => haptic()).not.toThrow()
})

test('the phone doesn’t vibrate while the app is in the background', async () => {
  vibrate.mockClear()
  startInBrowser({ vibrate })
  const { haptic } = await import('./haptics')
  vi.stubGlobal('document', { hidden: true })
  haptic('detent')
  vi.stubGlobal('document', { hidden: false })
  haptic('light')
  expect(vibrate.mock.calls).toEqual([[[8]]])
})
