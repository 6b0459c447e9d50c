/*
 * Replaces the tab pages with stubs that record when they mount and unmount, then checks the order
 * in which TabShell mounts them. Visited tabs mount at once; the rest wait for `contentShown`.
 */
import { useEffect } from 'react'
import { MemoryRouter, type NavigateFunction, useNavigate } from 'react-router'
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { useSessionStore } from '#/core/net/sessionStore'
import { contentShown } from '#/lib/firstContent'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { tabPages } from './routes'
import { TabShell } from './TabShell'

claimStandIn()

let navigate: NavigateFunction
function Way() {
  navigate = useNavigate()
  return null
}

test('the tabs behind get their pages one by one, once the open one has shown its content; one that was open keeps its own', async () => {
  const came: string[] = []
  const gone: string[] = []
  // The stubs must be in `tabPages` before the render, since TabShell looks a page up there when
  // it draws it.
  for (const path of ['/', '/messages', '/game', '/explore', '/me'])
    tabPages[path] = () => {
      useEffect(() => {
        came.push(path)
        return () => void gone.push(path)
      }, [])
      return null
    }
  // The patience for a page that shows nothing never ends.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  // A guest counts as entered; without this, TabShell would show AuthStage and no tab pages.
  useSessionStore.setState({ guestAt: 1 })
  await render(
    <MemoryRouter>
      <TabShell />
      <Way />
    </MemoryRouter>,
  )
  await expect.poll(() => came).toEqual(['/'])
  navigate('/explore')
  await expect.poll(() => came).toEqual(['/', '/explore'])
  navigate('/')
  // Gives the browser an idle moment in which a page mounted too early would show up in `came`.
  await new Promise((done) => requestIdleCallback(done))
  expect(came).toEqual(['/', '/explore'])

  contentShown()
  // The visited `/` and `/explore` come first, then the unmounted ones in tab order: `/messages`,
  // `/game`, `/me`.
  await expect.poll(() => came).toEqual(['/', '/explore', '/messages', '/game', '/me'])
  expect(gone).toEqual([])
  vi.useRealTimers()
})
