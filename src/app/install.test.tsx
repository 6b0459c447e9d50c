import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { usePendingActionStore } from '#/discovery/pendingActionStore'
import { useReferralStore } from '#/rewards/invites/referralStore'
import { useInstallReferrer } from './install'

// The native shell must exist before the app's modules load.
await vi.hoisted(async () => {
  const { installShell } = await import('../../dev/shell/installShell')
  const { phonePlugins } = await import('../../dev/shell/plugins')
  const link = encodeURIComponent('https://kivora.app/g/123456?ref=XY99')
  installShell(phonePlugins({ InstallReferrer: { get: { answer: { referrer: `utm_source=share&url=${link}` } } } }))
})

function App() {
  useInstallReferrer()
  return null
}

test('whoever installs the app through a link to a friend’s table gets there after the first steps, but only once', async () => {
  const first = await render(<App />)
  await vi.waitFor(() => expect(usePendingActionStore.getState()).toMatchObject({ route: '/game?room=123456', isForNext: true }))
  expect(useReferralStore.getState().code).toBe('XY99')
  await first.unmount()

  // The store sends the same link at every start.
  usePendingActionStore.getState().takeRoute()
  const readAnswer = vi.spyOn(URLSearchParams.prototype, 'get')
  await render(<App />)
  await vi.waitFor(() => expect(readAnswer).toHaveBeenCalled())
  expect(usePendingActionStore.getState().route).toBeNull()
})
