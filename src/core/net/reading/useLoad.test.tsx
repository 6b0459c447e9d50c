/*
 * Mounts `useLoad` with a read whose calls the test settles by hand, and compares what the hook
 * shows after each step: failures, returns of the network, covered pages, changed deps and changed
 * accounts. The context simulates whether the page is in front, and an `online` event the return
 * of the network. The steps run inside `act`, so that effects and state are up to date before the
 * next check.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { InFrontContext } from '#/core/device/inFront'
import { storeTokens } from '#/core/session/tokens'
import { changeOwner } from '#/core/storage/persistedStore'
import { catchRethrownBugs } from '#/lib/rethrowBug.testing'
import { useLoad } from './useLoad'

afterEach(() => vi.clearAllMocks())

/** Answers like a server: each call is settled by the test. */
function createRead() {
  // In the order of the calls, so `calls[1]` exists only once the hook has read a second time.
  const calls: { done: (value: unknown) => void; fail: (error: Error) => void }[] = []
  const read = vi.fn(() => new Promise<unknown>((done, fail) => calls.push({ done, fail })))
  return { read, calls }
}

interface Shown {
  read: (() => unknown) | null
  id?: number
  refreshes?: boolean
  isInFront?: boolean
}

async function mount(first: Shown) {
  let front = first.isInFront ?? true
  const hook = await renderHook((now: Shown = first) => useLoad(now.read, [now.id], { refreshes: now.refreshes }), {
    initialProps: first,
    wrapper: ({ children }) => <InFrontContext value={front}>{children}</InFrontContext>,
  })
  const { act, result, rerender } = hook
  return {
    shown: () => {
      const { data, isLoading, failed } = result.current
      return { data, isLoading, failed }
    },
    // The promise isn't awaited: it ends only when the test settles the call, which comes later.
    again: () => act(() => void result.current.reload()),
    settle: (run: () => void) => act(async () => run()),
    comeBack: () => act(() => void dispatchEvent(new Event('online'))),
    show: (now: Shown) => {
      // Must precede `rerender`, because the wrapper reads `front` while it renders.
      front = now.isInFront ?? true
      return rerender(now)
    },
  }
}

const LOADING = { data: undefined, isLoading: true, failed: false }
const FAILED = { data: undefined, isLoading: false, failed: true }
const READY = { data: 'here', isLoading: false, failed: false }

test.each([
  ['throws', ({ fail }: ReturnType<typeof createRead>['calls'][0]) => fail(new Error('no answer'))],
  ['returns false', ({ done }: ReturnType<typeof createRead>['calls'][0]) => done(false)],
])('a read that %s is repeated when the network returns, and not after a success', async (_, miss) => {
  const { read, calls } = createRead()
  const it = await mount({ read })
  expect(it.shown()).toEqual(LOADING)
  await it.settle(() => miss(calls[0]!))
  expect(it.shown()).toEqual(FAILED)
  await it.comeBack()
  // The earlier answer stays until the next one, so the failure remains visible while the second
  // call runs.
  expect(it.shown()).toEqual(FAILED)
  await it.settle(() => calls[1]!.done('here'))
  expect(it.shown()).toEqual(READY)
  await it.comeBack()
  expect(read).toHaveBeenCalledTimes(2)
})

test('a request that fails because it began before the network returned is repeated at once', async () => {
  const { read, calls } = createRead()
  const it = await mount({ read })
  await it.comeBack()
  // The return only marks the running attempt as outdated.
  expect(read).toHaveBeenCalledTimes(1)
  await it.settle(() => calls[0]!.fail(new Error('network changed')))
  // The failure leads straight to another turn of the loop in `readUntilCurrent`, so no failed
  // answer is stored.
  expect(it.shown()).toEqual(LOADING)
  await it.settle(() => calls[1]!.done('here'))
  expect(it.shown()).toEqual(READY)
})

test('a covered page asks nothing until it is in front again', async () => {
  const { read, calls } = createRead()
  const it = await mount({ read, isInFront: false })
  await it.comeBack()
  expect(read).not.toHaveBeenCalled()
  await it.show({ read })
  await it.settle(() => calls[0]!.done(false))
  await it.show({ read, isInFront: false })
  // While the page is covered, the hook has no listener, so this event does nothing. Coming to the
  // front reads again because the last attempt failed.
  await it.comeBack()
  expect(read).toHaveBeenCalledTimes(1)
  await it.show({ read })
  await it.settle(() => calls[1]!.done('here'))
  await it.show({ read, isInFront: false })
  await it.show({ read })
  // After a success, coming to the front alone causes no read.
  expect(read).toHaveBeenCalledTimes(2)
})

test('a late response for earlier deps is dropped', async () => {
  const { read, calls } = createRead()
  const it = await mount({ read, id: 1 })
  await it.show({ read, id: 2 })
  await it.settle(() => calls[1]!.done('here'))
  // The change of `id` has replaced the attempt, and only the current one may store its answer.
  await it.settle(() => calls[0]!.done('the first'))
  expect(it.shown()).toEqual(READY)
})

test('with `refreshes`, every return reads again, and the known response stays meanwhile', async () => {
  const { read, calls } = createRead()
  const it = await mount({ read, refreshes: true })
  await it.settle(() => calls[0]!.done('here'))
  await it.comeBack()
  expect(it.shown()).toEqual(READY)
  await it.settle(() => calls[1]!.done(false))
  // A failed refresh keeps the last data and only sets `failed`.
  expect(it.shown()).toEqual({ ...READY, failed: true })
})

test('with `refreshes`, a return during a reading reads once more after it', async () => {
  const { read, calls } = createRead()
  const it = await mount({ read, refreshes: true })
  await it.comeBack()
  await it.settle(() => calls[0]!.done('old'))
  // A success ends the loop even when it is outdated, so `old` is shown first, and counting it as
  // late starts the second read.
  expect(it.shown().data).toBe('old')
  await it.settle(() => calls[1]!.done('here'))
  expect(it.shown()).toEqual(READY)
  expect(read).toHaveBeenCalledTimes(2)
})

test('each account gets its own response, and another user never sees the earlier one', async () => {
  const { read, calls } = createRead()
  const it = await mount({ read })
  await it.settle(() => calls[0]!.done('of the guest'))
  await it.settle(() => void storeTokens({ token: 'first account' }))
  // The session is part of `wanted` but not of `about`: the new account causes a read, while the
  // guest's answer still matches.
  expect(it.shown().data).toBe('of the guest')
  await it.settle(() => calls[1]!.done('here'))
  expect(it.shown()).toEqual(READY)
  await it.settle(() => {
    changeOwner('1')
    changeOwner('2')
    void storeTokens({ token: 'another user' })
  })
  // `about` differs now, so the earlier answer is hidden before a new one has replaced it.
  expect(it.shown()).toEqual(LOADING)
  await it.settle(() => calls[2]!.done('here'))
  expect(it.shown()).toEqual(READY)
})

test('a sheet that opens again loads again, and taps share one request', async () => {
  const { read, calls } = createRead()
  const it = await mount({ read: null })
  // Without a `read` nothing is wanted, so `isLoading` is false although there is no data.
  expect(it.shown()).toEqual({ ...LOADING, isLoading: false })
  await it.show({ read })
  await it.again()
  await it.settle(() => calls[0]!.done('here'))
  // Closing resets `isRead`, so opening again reads, but it leaves the answer for the closing
  // sheet.
  await it.show({ read: null })
  expect(it.shown()).toEqual(READY)
  await it.show({ read })
  expect(it.shown()).toEqual(READY)
  expect(read).toHaveBeenCalledTimes(2)
})

test('a bug in what reads is a failure that the crash reporter gets', async () => {
  const bugs = catchRethrownBugs()
  const bug = new TypeError('Cannot read properties of undefined')
  const { shown } = await mount({ read: () => Promise.reject(bug) })
  // The read rejects by itself, outside `settle`, so the result is polled.
  await vi.waitFor(() => expect(shown()).toEqual(FAILED))
  expect(bugs).toEqual([bug])
})
