/*
 * Tests the driver with a real worker: matching replies to requests, answering during a review,
 * restarting after a failure and stopping with the last user. The driver keeps one worker for the
 * whole module, so each test mounts the hook first and unmounts it at the end, which stops the
 * worker and lets the next test start its own.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { renderHook } from 'vitest-browser-react'
import { START_FEN } from '../rules/board'
import { engineHint, engineMove, engineReview, useEngine } from './engineDriver'

let started = 0
/**
 * Still a working worker, but it counts how often the driver starts one. The driver looks up
 * `Worker` only when it needs one, so the stub takes effect.
 */
class CountedWorker extends Worker {
  constructor(...how: ConstructorParameters<typeof Worker>) {
    super(...how)
    started++
  }
}
beforeEach(() => {
  started = 0
  vi.stubGlobal('Worker', CountedWorker)
})

test('every request gets its own response, and a review reports its progress', async () => {
  const screen = await renderHook(() => useEngine())
  const progress: string[] = []
  const review = engineReview(START_FEN, ['f2f3', 'e7e5', 'g2g4', 'd8h4'], 20, (done, total) => progress.push(`${done}/${total}`))
  const mated = engineHint(START_FEN, ['f2f3', 'e7e5', 'g2g4', 'd8h4'], 20)
  const hint = engineHint(START_FEN, ['f2f3', 'e7e5', 'g2g4'], 20)
  // The last move is illegal, so the engine uses the position before it.
  const move = engineMove(START_FEN, ['f2f3', 'e7e5', 'g2g4', 'e5e6'], 8)

  expect((await review)?.moves).toHaveLength(4)
  expect(progress).toEqual(['1/4', '2/4', '3/4', '4/4'])
  // White is checkmated after d8h4, so there is no move to suggest.
  expect(await mated).toMatchObject({ uci: '', score: 0 })
  expect(await hint).toMatchObject({ uci: 'd8h4', score: 29999 })
  expect(await move).toMatchObject({ uci: 'd8h4', score: 29999, book: false })
  expect(started).toBe(1)
  await screen.unmount()
})

test('a move request doesn’t wait for the end of a review', async () => {
  const screen = await renderHook(() => useEngine())
  let reviewed = 0
  const review = engineReview(START_FEN, ['f2f3', 'e7e5', 'g2g4', 'd8h4'], 100, (done) => {
    reviewed = done
  })
  expect(await engineMove(START_FEN, [], 1)).toMatchObject({ book: true })
  // The review must still be unfinished when the move arrives, and must complete afterwards.
  expect(reviewed).toBeLessThan(4)
  expect((await review)?.moves).toHaveLength(4)
  await screen.unmount()
})

test('if the engine fails, pending requests get null, and the next one restarts it', async () => {
  const screen = await renderHook(() => useEngine())
  // No level has this index, so the worker throws. That ends the engine for both requests,
  // although the second is valid.
  const noLevel = Number.NaN
  expect(await Promise.all([engineMove(START_FEN, [], noLevel), engineMove(START_FEN, [], 1)])).toEqual([null, null])
  expect(await engineMove(START_FEN, [], 1)).toMatchObject({ book: true })
  expect(started).toBe(2)
  await screen.unmount()
})

test('the engine stops with the last screen that uses it, and pending requests get null', async () => {
  const [board, sheet] = [await renderHook(() => useEngine()), await renderHook(() => useEngine())]
  await board.unmount()
  expect(await engineMove(START_FEN, [], 1)).toMatchObject({ book: true })
  // The search would take a minute, so only the stop can settle it in time.
  const late = engineHint(START_FEN, [], 60_000)
  await sheet.unmount()
  expect(await late).toBeNull()
})
