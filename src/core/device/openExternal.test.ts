import { expect, test } from 'vitest'
import { startOnPhone } from '../../../dev/shell/surroundings'

const taken = [
  'https://t.me/share/url?url=x',
  'HTTP://example.com',
  'mailto:a@b.ir',
  'tel:+98912',
  'sms:?body=hi',
  'myket://details?id=app.kivora',
]
const refused = [
  'javascript:alert(1)',
  ' javascript:alert(1)',
  'data:text/html,x',
  'intent://x#Intent;end',
  'file:///etc/hosts',
  '/settings',
  '',
]

test('only links to web pages, mail, calls, messages and stores leave the app', async () => {
  const shell = startOnPhone()
  const { openExternal } = await import('./openExternal')
  for (const url of refused) expect(await openExternal(url), url).toBe(false)
  expect(shell.calls).toEqual([])
  // Another app's scheme is allowed only if the caller names it.
  expect([await openExternal('tg://resolve?domain=a'), await openExternal('tg://resolve?domain=a', 'tg:')]).toEqual([false, true])
  for (const url of taken) expect(await openExternal(url), url).toBe(true)
  shell.reply('AppLauncher', 'openUrl', { answer: { completed: false } })
  expect(await openExternal('https://example.com')).toBe(false)
  shell.remove('AppLauncher')
  expect(await openExternal('https://example.com')).toBe(false)
})
