/*
 * Runs `useInstallReferrer` in a browser against a simulated native shell whose store plugin
 * answers with a chosen link. The results are read from the two stores that the hook fills: the
 * parked route and the invite code.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { SIGNED_OUT, useSessionStore } from '#/core/session/sessionStore'
import { usePendingActionStore } from '#/discovery/pendingActionStore'
import { useReferralStore } from '#/rewards/invites/referralStore'
import { useInstallReferrer } from './install'

// The native shell must exist before the app's modules load.
const shell = await vi.hoisted(async () => {
  const { installShell } = await import('../../dev/shell/installShell')
  const { phonePlugins } = await import('../../dev/shell/plugins')
  return installShell(phonePlugins())
})
/**
 * The link is encoded, so its own `ref` stays inside `url` and the code has to be found in the
 * link.
 */
const comeFrom = (link: string) =>
  shell.reply('InstallReferrer', 'get', { answer: { referrer: `utm_source=share&url=${encodeURIComponent(link)}` } })

function App() {
  useInstallReferrer()
  return null
}

test.each([
  ['table', 'https://kivora.app/g/123456?ref=XY99', '/game?room=123456', 'XY99'],
  ['post', 'https://kivora.app/p/7', '/post/7', null],
])('whoever installs the app by a link to a friend’s %s gets there after the first steps, only once', async (_, link, route, code) => {
  comeFrom(link)
  useReferralStore.setState({ code: null })
  const first = await render(<App />)
  await vi.waitFor(() => expect(usePendingActionStore.getState()).toMatchObject({ route, isForNext: true }))
  expect(useReferralStore.getState().code).toBe(code)
  await first.unmount()

  // The store sends the same link at every start.
  usePendingActionStore.getState().takeRoute()
  // The second start should change nothing, so there is no result to wait for. Reading the query
  // shows that the answer has arrived; the code after it runs without a pause, so the route can be
  // checked then.
  const readAnswer = vi.spyOn(URLSearchParams.prototype, 'get')
  onTestFinished(() => readAnswer.mockRestore())
  await render(<App />)
  await vi.waitFor(() => expect(readAnswer).toHaveBeenCalled())
  expect(usePendingActionStore.getState().route).toBeNull()
})

test('a guest who has begun the first steps before the store answers still gets to the link', async () => {
  onTestFinished(() => void useSessionStore.setState(SIGNED_OUT))
  useSessionStore.getState().enterAsGuest('guest7', '7')
  // This link differs from those above, since an answer equal to the stored one is skipped.
  comeFrom('https://kivora.app/p/8')
  await render(<App />)
  await vi.waitFor(() => expect(usePendingActionStore.getState().route).toBe('/post/8'))
})
