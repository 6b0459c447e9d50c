import { MemoryRouter, type NavigateFunction, useNavigate } from 'react-router'
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { useAccessStore } from '#/core/net/accessStore'
import { useSessionStore } from '#/core/net/sessionStore'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { AppRoot } from './AppRoot'

claimStandIn()

let navigate: NavigateFunction
function Way() {
  navigate = useNavigate()
  return null
}

test('a way that leads nowhere ends at home, and the tabs keep their state', async () => {
  useSessionStore.setState({ guestAt: 1 })
  const screen = await render(
    <MemoryRouter initialEntries={['/game']}>
      <AppRoot />
      <Way />
    </MemoryRouter>,
  )
  const current = () => document.querySelector('nav [aria-current]')?.getAttribute('href')
  const shell = screen.getByRole('main').element()
  await vi.waitFor(() => expect(current()).toBe('/game'))

  navigate('/nowhere')
  await vi.waitFor(() => expect(current()).toBe('/'))
  // The server closes a part of the app while the person is in it.
  useAccessStore.setState({ phone: { around: 'off', social: 'on', chat: 'open' }, person: null })
  await vi.waitFor(() => expect(current()).toBe('/game'))
  expect(screen.getByRole('main').element()).toBe(shell)
})
