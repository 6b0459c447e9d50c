/*
 * Reads the clipboard first through the web API, then through the phone's plugin, where blank text
 * counts as empty.
 */
import { expect, test } from 'vitest'
import { startInBrowser, startOnPhone } from '../../../dev/shell/surroundings'

const clipboard = { readText: async () => ' 48213\n' }

test('the clipboard’s text is trimmed', async () => {
  startInBrowser({ clipboard })
  const inBrowser = await import('./clipboard')
  expect(inBrowser.canReadClipboard()).toBe(true)
  expect(await inBrowser.readClipboard()).toBe('48213')

  const shell = startOnPhone({ ClipboardRead: { read: { answer: { text: '  ' } } } }, { clipboard })
  const onPhone = await import('./clipboard')
  expect(await onPhone.readClipboard()).toBeNull()
  // The web API would ask for permission each time.
  shell.remove('ClipboardRead')
  // The plugin is looked up at each call, so its removal shows without a new import. The web
  // clipboard still holds text, but isn't used.
  expect(onPhone.canReadClipboard()).toBe(false)
  expect(await onPhone.readClipboard()).toBeNull()
})
