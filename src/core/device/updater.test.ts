/*
 * Runs the updater against a simulated phone whose `KvUpdater` plugin each test configures or
 * takes away. Covers how installation errors become results, what happens without the plugin, and
 * how listening ends.
 */
import { expect, test, vi } from 'vitest'
import { startOnPhone } from '../../../dev/shell/surroundings'

// The result depends on a word within the message: `signature` is looked for first, then
// `permitted`. `disk full` contains neither and becomes `failed`.
test.each([
  [{}, 'ok'],
  [{ error: 'package signature differs' }, 'bad-signature'],
  [{ error: 'not permitted to install packages' }, 'no-permission'],
  [{ error: 'disk full' }, 'failed'],
])('an installation that returns %j is %s', async (install, result) => {
  startOnPhone({ KvUpdater: { install } })
  const { installUpdate } = await import('./updater')
  expect(await installUpdate()).toBe(result)
})

test('without the plugin, nothing is downloaded or installed', async () => {
  startOnPhone({ KvUpdater: null })
  const { hasUpdater, installUpdate, onUpdateProgress, startUpdateDownload } = await import('./updater')
  expect(hasUpdater()).toBe(false)
  expect(await startUpdateDownload('https://cdn.example/a.apk', '2.2.0')).toBe(false)
  expect(await installUpdate()).toBe('failed')
  expect(() => onUpdateProgress(() => {})()).not.toThrow()
})

// With the delayed handle, `stop` runs before there is anything to remove. A flag silences the
// listener at once, so `failed` doesn't reach it.
test('a removed listener isn’t called, even if the phone registers it later', async () => {
  const shell = startOnPhone({ KvUpdater: { addListener: { delay: 10 } } })
  const { onUpdateProgress } = await import('./updater')
  const listener = vi.fn()
  const stop = onUpdateProgress(listener)
  shell.emit('KvUpdater', 'progress', { state: 'ready' })
  stop()
  shell.emit('KvUpdater', 'progress', { state: 'failed' })
  expect(listener).toHaveBeenCalledExactlyOnceWith({ state: 'ready' })
  // The removal itself has to wait for the handle, hence the polling.
  await vi.waitFor(() => expect(shell.listening('KvUpdater', 'progress')).toBe(0))
})
