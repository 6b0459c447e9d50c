import { createMemoryRouter, RouterProvider } from 'react-router'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { cdp, page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { isChannelSubscribed, startRealtime, watchUserChannel } from '#/core/realtime/socket'
import { diceSkinOf } from '#/games/dice/diceSkins'
import { onMatchReaction } from '#/games/platform/match/matchEvents'
import { matchChannel } from '#/games/platform/match/transport'
import { facePicture } from '#/games/platform/reactions/gameReactions'
import { REACTION_FLIGHT_MS } from '#/games/platform/reactions/useReactionOverlay'
import { withoutTimeout } from '#/lib/withoutTimeout.testing'
import { currentAlert } from '#/ui/kit/notices/alertStore'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { signInFriend } from '../../../dev/server/signInFriend'
import { NardLobby } from './lobby/NardLobby'
import { NardRoute } from './NardRoute'
import { fetchNardMatch, joinNardQueue } from './online/nardCalls'
import { nardBoardOf } from './rules/nardSamples.testing'
import { NardCheckers } from './table/NardCheckers'
import { columnX, NARD_GEOMETRY } from './table/nardGeometry'
import { applyLayoutStep, type NardLayout, nardLayoutOf } from './table/nardLayout'
import '#/ui/theme.css'

const { signIn, script } = claimStandIn({ town: true })

async function renderNard(path: string) {
  const routes = [
    { path: '/nard', element: <NardRoute /> },
    { path: '/nard/lobby', element: <NardLobby /> },
  ]
  // The router is returned so that tests can read where the page has navigated to.
  const router = createMemoryRouter(routes, { initialEntries: [path] })
  await render(
    <div style={{ position: 'fixed', inset: 0 }}>
      <RouterProvider router={router} />
    </div>,
  )
  return router
}
/**
 * The names must match exactly, or 'Leave' would also find 'Leave the match'.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true })
const board = () => page.getByRole('img', { name: 'Backgammon' })

/** Taps a highlighted element on the board. Returns false if there is none. */
async function tapHighlighted(lit: string): Promise<boolean> {
  const thing = document.querySelector(lit)?.getBoundingClientRect()
  if (!thing) return false
  const { x, y } = board().element().getBoundingClientRect()
  // The click goes to the board, at the centre of the highlighted element. The position is
  // therefore converted from the window to the board's top left corner.
  await board().click({ position: { x: thing.x + thing.width / 2 - x, y: thing.y + thing.height / 2 - y } })
  return true
}
/**
 * One call makes one tap. Targets come first: when a checker is selected, its target is tapped,
 * and otherwise a movable checker is. A step may thus take two calls.
 */
const playNextStep = async () => (await tapHighlighted('.nard-target')) || (await tapHighlighted('.is-movable'))

beforeEach(() => setLocale('en'))

test('a match found in the lobby is played turn by turn, and a lost response changes nothing', async () => {
  const me = await signIn()
  startRealtime()
  watchUserChannel(me)
  const router = await renderNard('/nard/lobby')
  await page.getByRole('tab', { name: 'One game' }).click()
  await page.getByRole('button', { name: /^Play online/ }).click()
  await expect.element(page.getByRole('dialog', { name: 'Looking for an opponent' })).toBeVisible()
  await expect.element(board()).toBeVisible()
  // The lobby has moved on to the match by itself, so its number is known only from the address.
  const id = Number(new URLSearchParams(router.state.location.search).get('match'))
  // Set up after the match has begun. From here on, responses to played moves get lost after the
  // server has handled them.
  await script('trouble', { on: 'POST /games/nard/matches/:id/play', drop: 'after' })

  const turns = async () => {
    await playNextStep()
    const { stats } = await fetchNardMatch(id)
    // The lower of the two counts rises above 0 only when both sides have finished a turn. It
    // comes from the server, so moves that merely appear on the page don't count.
    return Math.min(...stats.turns)
  }
  await expect.poll(turns, { timeout: 90_000, interval: 150 }).toBeGreaterThan(0)

  await page.getByRole('button', { name: /^Options for/ }).click()
  await expect.element(button('Report player')).toBeVisible()
  await userEvent.keyboard('{Escape}')
  // The first button asks for confirmation, and the second one gives it.
  await button('Leave the match').click()
  await button('Leave').click()
  await expect.element(page.getByRole('heading', { name: 'Match length' })).toBeVisible()
  // Leaving must end the match on the server too, not just close the table.
  await expect.poll(async () => (await fetchNardMatch(id)).nard.phase).toBe('over')
})

test('a reaction lands on the seat of the player who sent it, and a spectator’s nowhere', async () => {
  const me = await signIn()
  startRealtime()
  watchUserChannel(me)
  const [requestAsFriend, requestAsSpectator] = [await signInFriend(), await signInFriend()]
  // The friend has to be waiting first. Then the user's own request finds an opponent and returns
  // the match at once.
  await requestAsFriend('/games/nard/queue', { to: 1 })
  const match = await joinNardQueue(1)
  const path = `/games/matches/${match!.id}/react`
  const onReaction = vi.fn()
  onTestFinished(onMatchReaction(onReaction))
  // Otherwise, the first reaction may be gone before the last one arrives.
  withoutTimeout(REACTION_FLIGHT_MS)
  await renderNard(`/nard?match=${match!.id}`)
  // A reaction sent before the channel is subscribed would not reach the page.
  await vi.waitFor(() => expect(isChannelSubscribed(matchChannel(match!.id))).toBe(true))

  await button('React').click()
  await button('Send a laugh').click()
  await requestAsSpectator(path, { emoji: 'good' })
  await requestAsFriend(path, { emoji: 'cool' })
  // All three must have arrived, the spectator's included. Otherwise its absence from the seats
  // could just mean that it is late.
  await vi.waitFor(() => expect(onReaction).toHaveBeenCalledTimes(3))
  const picturesOn = (seat: Element) => [...seat.querySelectorAll('.reaction-flight img')].map((picture) => picture.getAttribute('src'))
  await expect
    .poll(() => [...document.querySelectorAll('.nard-seat')].map(picturesOn))
    .toEqual([[facePicture('cool')], [facePicture('grin')]])

  await requestAsFriend(`/games/nard/matches/${match!.id}/leave`, {})
  await expect.element(page.getByRole('dialog').getByText(/left the game · 1 point$/)).toBeVisible()
})

test('a link to a match that doesn’t exist leads to the lobby and shows no board', async () => {
  await signIn()
  const router = await renderNard('/nard?match=987654')
  // Checked right after rendering, without waiting, so that a board shown briefly before the
  // redirect would fail the test.
  expect(board().elements()).toEqual([])
  await vi.waitFor(() => expect(router.state.location.pathname).toBe('/nard/lobby'))
  await vi.waitFor(() => expect(currentAlert()).toMatchObject({ title: 'This game isn’t available' }))
})

test('a match against the bot is played until both sides have left the start position', async () => {
  await renderNard('/nard?bot=easy&to=1')
  // An unconfirmed move is committed automatically, so the button may already be gone.
  const pressButton = (name: string) => {
    // A normal click would wait for the button to appear. Here a missing button is simply skipped,
    // and the next poll tries again.
    button(name)
      .query()
      ?.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  }
  const atStart = async () => {
    pressButton('Roll the dice')
    pressButton('Confirm the move')
    await playNextStep()
    // Counts the seats that still show the 167 pips of the start position. It begins at 2 and
    // reaches 0 once both totals have changed.
    return [...document.querySelectorAll('.nard-seat')].filter((seat) => seat.textContent!.includes('167 pips')).length
  }
  await expect.poll(atStart, { timeout: 90_000, interval: 150 }).toBe(0)
})

test('a move can be made with the keyboard, and dice and steps have texts for screen readers', async () => {
  await renderNard('/nard?bot=easy&to=1')
  const steps = page.getByRole('group', { name: 'Possible moves' })
  // The start position in the user's own numbering. It adds up to 5 × 6 + 3 × 8 + 5 × 13 + 2 × 24
  // = 167 pips.
  await expect.element(steps.getByText('You: 5 on 6, 3 on 8, 5 on 13, 2 on 24')).toBeInTheDocument()
  // The opening may be tied or won by the bot, so the key is pressed whenever it is there, until
  // the user has steps to choose from.
  const ready = async () => {
    const key = button('Roll the dice').query() as HTMLElement | null
    key?.focus()
    if (key) await userEvent.keyboard('{Enter}')
    return steps.getByRole('button').elements().length
  }
  await expect.poll(ready, { timeout: 60_000 }).toBeGreaterThan(0)
  expect(page.getByText(/^You rolled [1-6], [1-6]$/).elements()).toHaveLength(1)
  const [first] = steps.getByRole('button').elements() as HTMLElement[]
  expect(first!.textContent).toMatch(/^From \d+ to \d+/)
  first!.focus()
  // Focusing a step must already highlight its target on the board, before it is chosen.
  await vi.waitFor(() => expect(document.querySelector('.nard-target')).not.toBeNull())
  await userEvent.keyboard('{Enter}')
  await expect.element(button('Undo')).toBeEnabled()
  // Playing a step changes the list of buttons. The focus must move to the group, or keyboard
  // users would lose their place.
  expect(document.activeElement).toBe(steps.element())
})

test('a checker can be dragged to a point and to the tray', async () => {
  const onDrag = vi.fn(() => false)
  const onTap = vi.fn()
  await render(
    <div className="nard-board" style={{ position: 'fixed', top: 0, left: 0, width: 360 }}>
      <NardCheckers
        me={0}
        selected={null}
        targets={[]}
        risk={null}
        dice={null}
        cube={null}
        onTap={onTap}
        onDrag={onDrag}
        layout={nardLayoutOf(nardBoardOf({ 5: 1 }))}
        movable={new Set([5])}
      />
    </div>,
  )
  // The geometry has its own unit. The board is 360 pixels wide here, so this is the number of
  // pixels per unit.
  const unit = 360 / NARD_GEOMETRY.width
  const at = (column: number) => columnX(column) * unit
  // The only checker is on point 5, which is column 6 of the lower row.
  const from = { x: at(6), y: 11.77 * unit }
  const drag = (to: { x: number; y: number }) =>
    userEvent.dragAndDrop(board(), board(), { sourcePosition: { ...from }, targetPosition: to })
  await drag({ x: at(9), y: 11.8 * unit })
  await drag({ x: NARD_GEOMETRY.trayX * unit, y: 10 * unit })
  // Pressing the checker counts as a tap on its point, so both drags report one before they end.
  expect(onTap.mock.calls).toEqual([[5], [5]])
  // In this row, column and point add up to 11, so a drop on column 9 is point 2. The tray is
  // reported by name.
  expect(onDrag.mock.calls).toEqual([
    [5, 2],
    [5, 'tray'],
  ])
})

test('with reduced motion, the moves of the last turn are marked until the next one', async () => {
  const reduceMotion = (value: string) =>
    cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'prefers-reduced-motion', value }] } as never)
  await reduceMotion('reduce')
  // The setting belongs to the browser page, so it would otherwise carry over into the tests that
  // follow.
  onTestFinished(async () => void (await reduceMotion('no-preference')))
  // The turn number tells the component whether a new layout continues the same turn or begins
  // another.
  const at = (layout: NardLayout, turn: number) => (
    <NardCheckers
      me={0}
      selected={null}
      targets={[]}
      movable={new Set()}
      risk={null}
      dice={{ side: 1, values: [2, 1], left: [], turn, rolling: false, skin: diceSkinOf('') }}
      cube={null}
      onTap={() => {}}
      onDrag={() => false}
      layout={layout}
    />
  )
  // The first number counts the checkers marked as moved, the second the marked points that they
  // left.
  const marks = () => ['.has-moved', '.nard-left'].map((mark) => document.querySelectorAll(mark).length)
  const start = nardLayoutOf(nardBoardOf({ 5: 1, 9: -2 }))
  const screen = await render(at(start, 1))
  const first = applyLayoutStep(start, 1, { from: 9, to: 11, die: 2, hit: false })
  await screen.rerender(at(first, 1))
  const second = applyLayoutStep(first, 1, { from: 9, to: 10, die: 1, hit: false })
  await screen.rerender(at(second, 1))
  // Both steps belong to turn 1, so their marks add up. Two checkers have moved, but both came
  // from point 9, which is marked once.
  expect(marks()).toEqual([2, 1])
  await screen.rerender(at(applyLayoutStep(second, 0, { from: 5, to: 4, die: 1, hit: false }), 2))
  // The new turn has removed the earlier marks. What remains is the one checker that went from 5
  // to 4, and the point it left.
  expect(marks()).toEqual([1, 1])
})

// The columns are the name, the width and height of the window, and the least width of the board
// and of the die, in pixels.
test.each([
  ['small phone', 360, 568, 340, 60],
  ['phone of medium height', 360, 640, 356, 80],
  ['wide phone of medium height', 412, 640, 408, 60],
  ['split screen', 360, 395, 245, 60],
  ['phone in landscape', 640, 312, 340, 60],
])('on a %s, board and die are in view together, and as large as possible', async (_, width, height, least, leastDie) => {
  // Set before rendering, so that the table is laid out for this size from the start.
  await page.viewport(width, height)
  await renderNard('/nard?bot=easy&to=3')
  await expect.element(board()).toBeVisible()
  // The table scrolls there in the next frame.
  const inView = () => {
    const [{ top, bottom }, die] = [board(), button('Roll the dice')].map((element) => element.element().getBoundingClientRect()) as [
      DOMRect,
      DOMRect,
    ]
    // Three separate results, so that a failure shows which edge is out of view.
    return [top >= 0, bottom <= height, die.bottom <= height]
  }
  await expect.poll(inView).toEqual([true, true, true])
  // Being in view alone could be met by a tiny board, so the sizes have lower limits as well.
  expect(board().element().getBoundingClientRect().width).toBeGreaterThanOrEqual(least)
  expect(button('Roll the dice').element().getBoundingClientRect().width).toBeGreaterThanOrEqual(leastDie)
})
