import { afterEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import type { Interruption } from './kinds'
import { useOverlayActivity, useSheetQueue, useWhenFree, whenFree } from './whenFree'

const KINDS = ['badgeSheet', 'gift', 'win'] as const

const Celebration = ({ kind, wanted }: { kind: Interruption; wanted: boolean }) =>
  useWhenFree(kind, wanted) && wanted ? <p role="status">{kind}</p> : null

function Party({ wants, locked = false }: { wants: Interruption[]; locked?: boolean }) {
  useOverlayActivity(locked ? 'hold' : null)
  return KINDS.map((kind) => <Celebration key={kind} kind={kind} wanted={wants.includes(kind)} />)
}
const Quiz = () => void useOverlayActivity('play')

const shown = () =>
  page
    .getByRole('status')
    .elements()
    .map((element) => element.textContent)
const queue = () => useSheetQueue.getState()
const aMinuteLater = async () => {
  await expect.poll(() => queue().hasRecentlyInterrupted && !queue().isPausing).toBe(true)
  useSheetQueue.setState({ hasRecentlyInterrupted: false })
}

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

test('of two waiting sheets, the gift opens first, and the other after a pause', async () => {
  const { rerender } = await render(<Party wants={['badgeSheet', 'gift']} />)
  await expect.poll(shown).toEqual(['gift'])
  await rerender(<Party wants={['badgeSheet']} />)
  await expect.poll(() => queue().hasRecentlyInterrupted && !queue().isPausing).toBe(true)
  expect(shown()).toEqual([])
  await aMinuteLater()
  await expect.poll(shown).toEqual(['badgeSheet'])
})

test('an ad keeps sheets from opening, and doesn’t close open ones', async () => {
  const { rerender } = await render(<Party wants={['win']} locked />)
  await expect.poll(() => queue().over).toEqual(['hold'])
  expect(shown()).toEqual([])
  await rerender(<Party wants={['win']} />)
  await expect.poll(shown).toEqual(['win'])
  await rerender(<Party wants={['win', 'gift']} locked />)
  await expect.poll(() => queue().over).toEqual(['hold'])
  expect(shown()).toEqual(['win'])
})

test('nothing interrupts an open sheet or a quiz', async () => {
  const scene = (open: boolean, plays: boolean) => (
    <>
      <Sheet open={open} onClose={() => {}} title="Filters" />
      {plays && <Quiz />}
      <Party wants={['gift']} />
    </>
  )
  const { rerender } = await render(scene(true, true))
  await expect.poll(() => queue().isCovered).toBe(true)
  await rerender(scene(false, true))
  await expect.poll(() => queue().isCovered || queue().isPausing).toBe(false)
  expect(shown()).toEqual([])
  await rerender(scene(false, false))
  await expect.poll(shown).toEqual(['gift'])
})

test('nothing opens during a touch or while the user is typing', async () => {
  const form = (hasField: boolean) => (
    <>
      <button type="button">Accept</button>
      {hasField && <input aria-label="Name" />}
    </>
  )
  const { rerender } = await render(form(true))
  const calls: string[] = []
  const button = page.getByRole('button').element()
  button.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, buttons: 1 }))
  whenFree('newMatch', () => calls.push('match'))
  expect(calls).toEqual([])
  button.dispatchEvent(new MouseEvent('mouseup', { bubbles: true }))
  await expect.poll(() => calls).toEqual(['match'])

  await userEvent.click(page.getByRole('textbox'))
  whenFree('news', () => calls.push('news'))
  await expect.poll(() => queue().isTouched || queue().isPausing).toBe(false)
  expect(calls).toEqual(['match'])
  // A field that unmounts with its form fires no event.
  await rerender(form(false))
  await userEvent.click(page.getByRole('button'))
  await expect.poll(() => calls).toEqual(['match', 'news'])
})

test('nothing opens over the emoji panel, which takes the focus from the text field', async () => {
  const showPanel = (open: boolean) => {
    document.documentElement.toggleAttribute('data-emoji', open)
    dispatchEvent(new CustomEvent('kv:keyboard', { detail: { open } }))
  }
  const calls: string[] = []
  showPanel(true)
  whenFree('gift', () => calls.push('gift'))
  await expect.poll(() => queue().isTouched || queue().isPausing).toBe(false)
  expect(calls).toEqual([])
  showPanel(false)
  await expect.poll(() => calls).toEqual(['gift'])
})

test('badges show once per visit, which ends after ten minutes in the background; gifts always show', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const { rerender } = await render(<Party wants={['badgeSheet']} />)
  await expect.poll(shown).toEqual(['badgeSheet'])
  await rerender(<Party wants={[]} />)
  await aMinuteLater()
  await comeBackAfter(9.98)
  await rerender(<Party wants={['badgeSheet', 'gift']} />)
  await expect.poll(shown).toEqual(['gift'])
  await rerender(<Party wants={['badgeSheet']} />)
  await aMinuteLater()
  expect(shown()).toEqual([])
  await comeBackAfter(10)
  await expect.poll(shown).toEqual(['badgeSheet'])
})

test('badges that a quiz has interrupted show again after it', async () => {
  const scene = (plays: boolean) => (
    <>
      {plays && <Quiz />}
      <Party wants={['badgeSheet']} />
    </>
  )
  const { rerender } = await render(scene(false))
  await expect.poll(shown).toEqual(['badgeSheet'])
  await rerender(scene(true))
  await expect.poll(shown).toEqual([])
  await rerender(scene(false))
  await aMinuteLater()
  await expect.poll(shown).toEqual(['badgeSheet'])
})
