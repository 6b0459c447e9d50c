/*
 * Drives work that depends on the app's visibility with a stubbed page and fake timers.
 * `setVisible` changes `hidden` before it sends the event, because listeners read the page's state
 * when they are called. The page and the set of savers outlive a test, so what a test registers
 * has to be stopped within it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { onBackground, saveOpenWork } from './foreground'
import { pause } from './time'
import { foregroundTimeout, whileForeground } from './whileForeground'

const page = Object.assign(new EventTarget(), { hidden: false })
function setVisible(shown: boolean): void {
  page.hidden = !shown
  page.dispatchEvent(new Event('visibilitychange'))
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('document', page)
  page.hidden = false
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('work that runs only in the foreground ends when the app goes to the background, and when the caller stops it', () => {
  const log: string[] = []
  const beginLogged = () => {
    log.push('begin')
    return () => void log.push('end')
  }
  // Starting hidden shows that the work waits for the first return instead of beginning at once.
  page.hidden = true
  const stop = whileForeground(beginLogged)
  expect(log).toEqual([])
  setVisible(true)
  setVisible(false)
  setVisible(true)
  stop()
  setVisible(false)
  setVisible(true)
  expect(log).toEqual(['begin', 'end', 'begin', 'end'])
})

test('a timeout pauses in the background, runs once, and can be cancelled there', () => {
  const run = vi.fn()
  foregroundTimeout(run, 1000)
  vi.advanceTimersByTime(600)
  setVisible(false)
  vi.advanceTimersByTime(60_000)
  setVisible(true)
  // The 600 ms before the pause count: 399 more make 999, and the next one completes the 1000.
  vi.advanceTimersByTime(399)
  expect(run).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1)
  setVisible(false)
  setVisible(true)
  vi.advanceTimersByTime(60_000)
  expect(run).toHaveBeenCalledOnce()

  const cancelled = vi.fn()
  const cancel = foregroundTimeout(cancelled, 1000)
  setVisible(false)
  cancel()
  setVisible(true)
  vi.advanceTimersByTime(60_000)
  expect(cancelled).not.toHaveBeenCalled()
})

test('before a restart, the app saves what it saves in the background, and waits at most two seconds for it', async () => {
  const log: string[] = []
  const stops = [
    onBackground(() => pause(1500).then(() => log.push('saved'))),
    onBackground(() => {
      throw new Error('no room')
    }),
    onBackground(() => new Promise(() => {})),
  ]
  // Removed as soon as it is added, so 'closed' must not appear in the log.
  onBackground(() => log.push('closed'))()
  const saving = saveOpenWork().then(() => log.push('restarts'))
  // The first saver is done at 1500 ms and the one that throws stops nobody else, but the promise
  // that never settles holds the restart back until the limit at 2000.
  await vi.advanceTimersByTimeAsync(1999)
  expect(log).toEqual(['saved'])
  await vi.advanceTimersByTimeAsync(1)
  await saving
  expect(log).toEqual(['saved', 'restarts'])
  for (const stop of stops) stop()
})
