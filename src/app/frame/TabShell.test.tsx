import { useEffect } from 'react'
import { MemoryRouter, type NavigateFunction } from 'react-router'
import { beforeEach, expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { useSessionStore } from '#/core/session/sessionStore'
import { contentShown } from '#/lib/firstContent'
import { whenIdle } from '#/lib/whenIdle'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { tabCode, tabPages } from '../routes'
import { TabShell } from './TabShell'

claimStandIn()

let navigate: NavigateFunction
function Way() {
  'use no memo' // It assigns variables of the test.
  navigate = useNavigate()
  return null
}

const TABS = ['/', '/messages', '/game', '/explore', '/me']
/** Pages that were mounted and unmounted. */
let came: string[]
let gone: string[]

const pageAt = (path: string) => () => {
  useEffect(() => {
    came.push(path)
    return () => void gone.push(path)
  }, [])
  return null
}
beforeEach(() => {
  came = []
  gone = []
  for (const path of TABS) tabPages[path] = pageAt(path)
  // Disables the timeout for a page that shows no content.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  useSessionStore.setState({ guestAt: 1 })
  return () => vi.useRealTimers()
})
const open = () =>
  render(
    <MemoryRouter>
      <TabShell />
      <Way />
    </MemoryRouter>,
  )

test('background tabs are mounted one by one after the open one has shown its content, and mounted tabs stay', async () => {
  await open()
  await expect.poll(() => came).toEqual(['/'])
  navigate('/explore')
  await expect.poll(() => came).toEqual(['/', '/explore'])
  navigate('/')
  await new Promise<void>((done) => whenIdle(done))
  expect(came).toEqual(['/', '/explore'])

  contentShown()
  await expect.poll(() => came).toEqual(['/', '/explore', '/messages', '/game', '/me'])
  expect(gone).toEqual([])
})

test('on metered connections only their code is loaded, and they are mounted when opened', async () => {
  const code = TABS.map((path) => vi.spyOn(tabCode, path).mockResolvedValue(pageAt(path)))
  vi.stubGlobal('navigator', Object.create(navigator, { connection: { value: { type: 'cellular' } } }))
  await open()
  await expect.poll(() => came).toEqual(['/'])
  contentShown()
  await expect.poll(() => code.map((load) => load.mock.calls.length)).toEqual([1, 1, 1, 1, 1])
  expect(came).toEqual(['/'])
  navigate('/me')
  await expect.poll(() => came).toEqual(['/', '/me'])
  vi.unstubAllGlobals()
})

test('another user gets new pages, while a guest who gets an account keeps theirs', async () => {
  await open()
  contentShown()
  await expect.poll(() => came).toEqual(TABS)
  const { adoptId, signIn } = useSessionStore.getState()
  adoptId('5')
  // First the guest's own account, then another one that takes over their data.
  signIn('5', null, null, 'sara')
  useSessionStore.setState({ guestAt: 1 })
  signIn('6', null, null, 'sara', true)
  await new Promise<void>((done) => whenIdle(done))
  expect(gone).toEqual([])

  signIn('7', null, null, 'reza')
  await expect.poll(() => gone.toSorted()).toEqual(TABS.toSorted())
  await expect.poll(() => came.slice(TABS.length)).toEqual(TABS)
})
