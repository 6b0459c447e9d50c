/*
 * Checks when `OfflineState` repeats a failed load: by its timer, on reconnecting and on a click.
 * `Page` swaps it for the content once `read` returns true, which also ends the timer. Session
 * state and fake intervals are set before rendering, because the timer starts on mounting.
 */
import { useState } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { noteResponse } from '#/core/net/connection/reachability'
import { useTokenStore } from '#/core/session/tokens'
import { OfflineState } from './OfflineState'

afterEach(() => void vi.useRealTimers())

function Page({ read }: { read: () => Promise<boolean> }) {
  const [isThere, setThere] = useState(false)
  return isThere ? <p>Here it is</p> : <OfflineState onRetry={async () => setThere(await read())} />
}

test('a page that failed to load is requested again automatically until it loads', async () => {
  // `setTimeout` stays real, so that waiting for elements still works.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  useTokenStore.setState({ has: true })
  const answers = [false, false, true]
  const read = vi.fn(async () => answers.shift() ?? true)
  await render(<Page read={read} />)
  await vi.advanceTimersByTimeAsync(20_000)
  // Only the tick at 15 s falls within these 20 s. The `online` event asks without a tick, and the
  // tick at 30 s gets the `true`.
  expect(read).toHaveBeenCalledTimes(1)
  window.dispatchEvent(new Event('online'))
  expect(read).toHaveBeenCalledTimes(2)
  await vi.advanceTimersByTimeAsync(20_000)
  await expect.element(page.getByText('Here it is')).toBeVisible()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(read).toHaveBeenCalledTimes(3)
})

test('a guest who gets no account isn’t asked to sign in again and again', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  // Without a session, ticks do nothing while the server answers. The button doesn't check this.
  useTokenStore.setState({ has: false })
  noteResponse()
  const read = vi.fn(async () => false)
  await render(<Page read={read} />)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(read).not.toHaveBeenCalled()
  await page.getByRole('button').click()
  expect(read).toHaveBeenCalledOnce()
})
