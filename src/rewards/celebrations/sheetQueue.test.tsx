import { afterEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { type SheetKind, useSheetLock, useSheetQueue, useSheetTurn, useSheetUp } from './sheetQueue'

function Celebration({ kind, wanted }: { kind: SheetKind; wanted: boolean }) {
  const open = useSheetTurn(kind, wanted) && wanted
  useSheetUp(kind, open)
  return open ? <p role="status">{kind}</p> : null
}

function Party({ wants, locked = false }: { wants: SheetKind[]; locked?: boolean }) {
  useSheetLock(locked)
  return (['badges', 'daily', 'reward', 'gift', 'win'] as const).map((kind) => (
    <Celebration key={kind} kind={kind} wanted={wants.includes(kind)} />
  ))
}

const shown = () =>
  page
    .getByRole('status')
    .elements()
    .map((element) => element.textContent)

async function comeBackAfter(minutes: number) {
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  document.dispatchEvent(new Event('visibilitychange'))
  vi.setSystemTime(Date.now() + minutes * 60_000)
  hidden.mockReturnValue(false)
  document.dispatchEvent(new Event('visibilitychange'))
}

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  useSheetQueue.setState(useSheetQueue.getInitialState(), true)
})

test('of two that wait, the gift comes first, and the other after a moment of quiet', async () => {
  const { rerender } = await render(<Party wants={['badges', 'gift']} />)
  expect(shown()).toEqual(['gift'])
  await rerender(<Party wants={['badges']} />)
  expect(useSheetQueue.getState().resting).toBe(true)
  expect(shown()).toEqual([])
  await expect.poll(shown).toEqual(['badges'])
})

test('nothing begins under a lock, and what is on screen stays', async () => {
  const { rerender } = await render(<Party wants={['win']} locked />)
  expect(shown()).toEqual([])
  await rerender(<Party wants={['win']} />)
  expect(shown()).toEqual(['win'])
  await rerender(<Party wants={['win', 'gift']} locked />)
  expect(shown()).toEqual(['win'])
})

test('nobody who is busy with a sheet is interrupted', async () => {
  const { Sheet } = await import('#/ui/kit/Sheet')
  const scene = (open: boolean, wants: SheetKind[]) => (
    <>
      <Sheet open={open} onClose={() => {}} title="Filters" />
      <Party wants={wants} />
    </>
  )
  const { rerender } = await render(scene(true, []))
  await rerender(scene(true, ['gift']))
  expect(shown()).toEqual([])
  await rerender(scene(false, ['gift']))
  await expect.poll(shown).toEqual(['gift'])
})

test('badges come once a visit, which ends after ten minutes away; gifts always come', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const { rerender } = await render(<Party wants={['badges']} />)
  expect(shown()).toEqual(['badges'])
  await rerender(<Party wants={[]} />)
  await expect.poll(() => useSheetQueue.getState().resting).toBe(false)
  await comeBackAfter(9.98)
  await rerender(<Party wants={['badges']} />)
  expect(shown()).toEqual([])
  await rerender(<Party wants={['badges', 'gift']} />)
  expect(shown()).toEqual(['gift'])
  await rerender(<Party wants={['badges']} />)
  await comeBackAfter(10)
  await expect.poll(shown).toEqual(['badges'])
})
