/*
 * Renders the carousel and the ladder in a real browser, because scrolling and layout are part of
 * what is checked. One sample cup is reused with different times, entries and ids. Entries go
 * through the real cup store, which is emptied before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '#/ui/theme.css'
import type { Cup, CupMatch } from '../cups/cup'
import { useCupStore } from '../cups/cupStore'
import { CupCarousel } from './CupCarousel'
import { LeagueLadder } from './LeagueLadder'

const HOUR = 3_600_000
/**
 * Open from hour 10 to hour 15 with two matches each, which the hours and played counts in the
 * table below rely on.
 */
const cup: Cup = {
  id: 'a',
  game: 'quiz',
  kind: 'evening',
  startsAt: 10 * HOUR,
  endsAt: 15 * HOUR,
  entryCoins: 150,
  bands: [],
  maxMatches: 2,
  counted: 1,
  entrants: 12,
  top3: [],
}
const match: CupMatch = { id: '1', at: 0, won: true, points: 350, flags: [] }
const enterCup = (played: number) =>
  useCupStore.getState().put({ cupId: 'a', joinedAt: 0, state: 'active', matches: Array.from({ length: played }, () => match) })

// The store outlives a test, so an entry for cup "a" would otherwise make later cases start as
// entered.
beforeEach(() => useCupStore.setState({ entries: {} }))

test.each([
  ['is open', 11, null, /^(شرکت در جام|Enter)/, 'open'],
  ['has been entered', 11, 1, /۱ دست مانده|1 left/, 'play'],
  ['has been entered, with all matches played', 11, 2, /^(جدول|Standings)$/, 'open'],
  ['hasn’t begun', 9, null, /هنوز شروع نشده|Not open yet/, 'open'],
  ['has ended, but has no results yet', 16, null, /^(جدول|Standings)$/, 'open'],
  ['is over', 18, null, /^(جدول|Standings)$/, null],
] as const)('the button of a cup that %s', async (_, hour, played, name, deed) => {
  // Null means not entered, which differs from an entry with 0 matches played.
  if (played !== null) enterCup(played)
  const deeds = { open: vi.fn(), play: vi.fn() }
  await render(<CupCarousel cups={[cup]} now={hour * HOUR} onOpen={deeds.open} onPlay={deeds.play} />)
  // The whole card is covered by another button, so the name has to single out the one in the
  // footer. Each pattern accepts the Persian or the English text.
  const button = page.getByRole('button', { name })
  if (deed) await button.click()
  else await expect.element(button).toBeDisabled()
  // Compares both counts, so that a tap which calls the wrong handler, or both, fails too. A
  // disabled button must have called neither.
  expect([deeds.open.mock.calls.length, deeds.play.mock.calls.length]).toEqual([deed === 'open' ? 1 : 0, deed === 'play' ? 1 : 0])
})

test('the last of several cups selects the last dot', async () => {
  const cups = ['a', 'b', 'c', 'd'].map((id) => ({ ...cup, id }))
  const { container } = await render(<CupCarousel cups={cups} now={0} onOpen={() => {}} onPlay={() => {}} />)
  const dots = () => [...container.querySelectorAll('i')].findIndex((dot) => dot.hasAttribute('data-on'))
  expect(dots()).toBe(0)
  // Scroll events arrive later, so the dot is awaited below rather than read at once.
  container.querySelector('article:last-of-type')!.scrollIntoView({ inline: 'center' })
  await vi.waitFor(() => expect(dots()).toBe(3))
})

// Each tier climbed adds two done elements, its line and the tier left behind: gold is two steps
// up and gives 4, legend four steps up and gives 8.
test.each([
  ['bronze', 0],
  ['gold', 4],
  ['legend', 8],
] as const)('the ladder up to %s', async (tier, done) => {
  const { container } = await render(<LeagueLadder tier={tier} />)
  expect(container.querySelectorAll('[data-done]')).toHaveLength(done)
  expect(container.querySelectorAll('[aria-current="step"]')).toHaveLength(1)
})

test('when a cup has ended, the carousel shows the next one', async () => {
  const cups = ['a', 'b', 'c'].map((id) => ({ ...cup, id }))
  const renderCarousel = (shown: readonly Cup[]) => (
    <div style={{ width: 300 }}>
      <CupCarousel cups={shown} now={11 * HOUR} onOpen={() => {}} onPlay={() => {}} />
    </div>
  )
  const { rerender } = await render(renderCarousel(cups))
  const [first, ...others] = cups
  // The cup that has ended is now last in the list.
  await rerender(renderCarousel([...others, first!]))
  // Gives the browser a few frames to move the scroll position by itself, since a check right
  // after rendering could pass too early.
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame)
  expect(page.getByRole('region').first().element().scrollLeft).toBe(0)
})
