import { MemoryRouter, useLocation } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { useReferralStore } from '#/rewards/invites/referralStore'
import { useDeepLinks } from './useDeepLinks'

// The native shell must exist before the app's modules load.
const shell = await vi.hoisted(async () => {
  const { installShell } = await import('../../../dev/shell/installShell')
  const { phone } = await import('../../../dev/shell/plugins')
  return installShell(phone({ App: { getLaunchUrl: { answer: { url: 'kivora://chat/5' } } } }))
})
afterEach(() => {
  window.name = ''
})

function Place() {
  useDeepLinks()
  const { pathname, search } = useLocation()
  return <p>{pathname + search}</p>
}
const start = () =>
  render(
    <MemoryRouter>
      <Place />
    </MemoryRouter>,
  )

test('the link that started the app opens once, and not again after a reload', async () => {
  const first = await start()
  await expect.element(first.getByText('/messages/5')).toBeVisible()
  await first.unmount()

  const asked = shell.calls.length
  const next = await start()
  await vi.waitFor(() => expect(shell.calls.length).toBeGreaterThan(asked))
  await expect.element(next.getByText('/', { exact: true })).toBeVisible()
})

test('a link that arrives while the app runs opens, and its invite code is stored', async () => {
  const screen = await start()
  await expect.element(screen.getByText('/messages/5')).toBeVisible()
  shell.emit('App', 'appUrlOpen', { url: 'https://kivora.app/g/AB12?ref=XY99' })
  await expect.element(screen.getByText('/game?room=AB12')).toBeVisible()
  expect(useReferralStore.getState()).toMatchObject({ code: 'XY99', source: 'link' })
  shell.emit('App', 'appUrlOpen', { url: 'https://elsewhere.example/chat/7' })
  await expect.element(screen.getByText('/game?room=AB12')).toBeVisible()
})
