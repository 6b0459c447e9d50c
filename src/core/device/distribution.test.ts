import { expect, test, vi } from 'vitest'
import { startOnPhone } from '../../../dev/shell/surroundings'

test.each([
  ['bazaar', {}, 'opened'],
  ['bazaar', { AppLauncher: { openUrl: { answer: { completed: false } } } }, 'failed'],
  ['bazaar', { AppLauncher: null }, 'unsupported'],
  ['telegram', {}, 'unsupported'],
  ['', {}, 'unsupported'],
])('the store page of a "%s" build with %j is %s', async (channel, changes, result) => {
  vi.stubEnv('VITE_CHANNEL', channel)
  const shell = startOnPhone(changes)
  const { openStoreListing } = await import('./distribution')
  expect(await openStoreListing()).toBe(result)
  if (result === 'opened') expect(shell.calls.at(-1)?.options).toEqual({ url: 'bazaar://details?id=app.kivora' })
})
