import { Component, lazy, type ReactNode, useLayoutEffect } from 'react'
import { flushSync } from 'react-dom'
import { MemoryRouter, type NavigateFunction, Route, Routes, useLocation } from 'react-router'
import { describe, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render, renderHook } from 'vitest-browser-react'
import { useBackClose } from './backStack'
import { guardNavigation } from './guardNavigation'
import { useSheetQueue, useWaitForScreen, whenFree } from './interruptions/whenFree'
import { Redirect, useCloseOnLeave, useCoverShell, useReplace, useShellCovered } from './navigation'
import { ScreenRouter } from './ScreenRouter'
import { useNavigate } from './useNavigate'

test('the shell is covered until the last screen over it has closed', async () => {
  const { result } = await renderHook(useShellCovered)
  const first = await renderHook(() => useCoverShell())
  const second = await renderHook((active?: boolean) => useCoverShell(active), { initialProps: true })
  await first.unmount()
  expect(result.current).toBe(true)
  await second.rerender(false)
  expect(result.current).toBe(false)
})

test('a sheet of the whole app closes when the user opens a screen', async () => {
  const close = vi.fn()
  const { result, rerender, act } = await renderHook(
    (open?: boolean) => {
      useCloseOnLeave(open === true, close)
      return useNavigate()
    },
    { wrapper: MemoryRouter, initialProps: false },
  )
  const navigateTo = (path: string, replace = false) => act(() => result.current(path, { replace }))
  await navigateTo('/explore')
  await rerender(true)
  await navigateTo('/explore?q=tea')
  await navigateTo('/', true)
  expect(close).not.toHaveBeenCalled()
  await navigateTo('/messages/5')
  expect(close).toHaveBeenCalledOnce()
  // Opening the screen under the sheet closes it too.
  await navigateTo('/messages/5')
  expect(close).toHaveBeenCalledTimes(2)
})

describe('a late response', () => {
  const runTimers = () => vi.advanceTimersByTime(1)
  /** Opens the named overlays over a page. */
  async function openOver(...names: string[]) {
    vi.useFakeTimers({ toFake: ['setTimeout'] })
    onTestFinished(() => {
      vi.useRealTimers()
      useSheetQueue.setState({ current: null })
    })
    const { rerender } = await renderHook(
      (open?: string[]) => {
        useBackClose(open!.includes('sheet'), () => {})
        useBackClose(open!.includes('menu'), () => {})
      },
      { initialProps: names },
    )
    return (...open: string[]) => rerender(open)
  }

  test.each([
    ['opens its screen if the user is still in the sheet where they tapped', ['sheet'], ['sheet'], ['sheet'], true],
    ['opens no screen if the user has closed that sheet', ['sheet'], ['sheet'], [], false],
    ['opens no screen if the user has opened something above that sheet', ['sheet'], ['sheet'], ['sheet', 'menu'], false],
    ['opens its screen if the tap has closed the menu that contained it', ['sheet', 'menu'], ['sheet'], ['sheet'], true],
    ['opens no screen if the sheet below that menu was closed, too', ['sheet', 'menu'], ['sheet'], [], false],
  ])('%s', async (_, before, after, now, leads) => {
    const show = await openOver(...before)
    const isHere = guardNavigation()
    await show(...after)
    runTimers()
    await show(...now)
    expect(isHere()).toBe(leads)
  })

  test('opens its screen over a sheet that opened by itself, but only for the last tap', async () => {
    const show = await openOver()
    const isHere = guardNavigation()
    runTimers()
    useSheetQueue.setState({ current: 'gift' })
    await show('sheet')
    expect(isHere()).toBe(true)
    const isStillHere = guardNavigation()
    expect([isHere(), isStillHere()]).toEqual([false, true])
  })

  test('opens its screen although something else has waited for the same tap', () => {
    const guards = [guardNavigation(), guardNavigation()]
    expect(guards.map((isHere) => isHere())).toEqual([true, true])
  })

  test('opens no screen if the user has opened another page', () => {
    const { href } = location
    onTestFinished(() => history.replaceState(null, '', href))
    const isHere = guardNavigation()
    expect(isHere()).toBe(true)
    history.pushState(null, '', '/elsewhere')
    expect(isHere()).toBe(false)
  })

  test('opens no screen if the user has started to type', async () => {
    const { getByRole } = await render(<input />)
    const isHere = guardNavigation()
    expect(isHere()).toBe(true)
    await getByRole('textbox').fill('a')
    expect(isHere()).toBe(false)
  })
})

test('a page that handles its address late doesn’t change the address of a newer link', async () => {
  const { href } = location
  onTestFinished(() => history.replaceState(null, '', href))
  const { result, act } = await renderHook(() => ({ go: useNavigate(), replace: useReplace() }), { wrapper: ScreenRouter })
  const followPath = (path: string) => act(() => result.current.go(path))
  await followPath('/game?room=1')
  const { replace: late } = result.current
  await followPath('/game?room=2')
  await act(() => expect(late('/game')).toBe(false))
  expect(location.search).toBe('?room=2')
  await act(() => expect(result.current.replace('/game')).toBe(true))
  expect(location.search).toBe('')
  // Such an address would leave the app.
  expect(() => result.current.go('//example.org')).toThrow()
})

const opening = { go: (() => {}) as NavigateFunction, times: 0 }

function Above() {
  'use no memo' // It assigns variables of the test.
  opening.go = useNavigate()
  useWaitForScreen()
  return <p>{useLocation().pathname}</p>
}

class Boundary extends Component<{ children: ReactNode }> {
  override state = { failed: false }
  static getDerivedStateFromError = () => ({ failed: true })
  override render = () => !this.state.failed && this.props.children
}

/** Its address is opened a second time after it has appeared, but before it has redirected. */
function Old() {
  useLayoutEffect(() => {
    if (++opening.times === 1) void opening.go('/old')
  }, [])
  return <Redirect to="/new" />
}

test('an address that was opened twice still redirects', async () => {
  const before = location.href
  onTestFinished(() => history.replaceState(null, '', before))
  await render(
    <ScreenRouter>
      <Above />
      <Routes>
        <Route path="/old" element={<Old />} />
        <Route path="*" element={null} />
      </Routes>
    </ScreenRouter>,
  )
  void opening.go('/old')
  await expect.element(page.getByText('/new')).toBeVisible()
})

/** Shows `/chess` once its code has loaded. */
async function openRouter(loading: Promise<{ default: () => string }>): Promise<void> {
  const before = location.href
  onTestFinished(() => history.replaceState(null, '', before))
  // The code may fail before the screen renders for the first time.
  loading.catch(() => {})
  const Match = lazy(() => loading)
  await render(
    <ScreenRouter opensAtOnce={(path) => path === '/game'}>
      <Above />
      <Boundary>
        <Routes>
          <Route path="/chess" element={<Match />} />
          <Route path="*" element={null} />
        </Routes>
      </Boundary>
    </ScreenRouter>,
  )
}

test('a tab opens in the same moment, although a screen is still loading, and nothing waits for that screen any more', async () => {
  await openRouter(new Promise(() => {}))
  void opening.go('/chess')
  await expect.poll(() => useSheetQueue.getState().over).toEqual(['wait'])
  flushSync(() => void opening.go('/game'))
  expect(page.getByText('/game').query()).not.toBeNull()
  await expect.poll(() => useSheetQueue.getState().over).toEqual([])
})

test('nothing waits for a screen that has failed to load', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  let fail = () => {}
  await openRouter(
    new Promise((_, reject) => {
      fail = () => reject(new Error('No connection'))
    }),
  )
  void opening.go('/chess')
  await expect.poll(() => useSheetQueue.getState().over).toEqual(['wait'])
  fail()
  await expect.poll(() => useSheetQueue.getState().over).toEqual([])
})

test('nothing opens by itself while the next screen loads', async () => {
  let finishLoading = () => {}
  await openRouter(
    new Promise((resolve) => {
      finishLoading = () => resolve({ default: () => 'The board' })
    }),
  )
  const show = vi.fn()
  void opening.go('/chess')
  await expect.poll(() => useSheetQueue.getState().over).toEqual(['wait'])
  whenFree('badgeNotice', show)
  expect(show).not.toHaveBeenCalled()
  finishLoading()
  await expect.element(page.getByText('The board')).toBeVisible()
  await expect.poll(() => show.mock.calls.length).toBe(1)
})
