import { createMemoryRouter, RouterProvider } from 'react-router'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { buildSettings } from '#/core/build/buildSettings'
import { setLocale } from '#/core/i18n/locale'
import { sampleId } from '#/core/net/request/sampleIds'
import { startRealtime, watchUserChannel } from '#/core/realtime/socket'
import { storeTokens } from '#/core/session/tokens'
import { useHistoryStore } from '#/games/platform/historyStore'
import { matchSince } from '#/games/platform/match/matchCalls'
import { useMyTableStore } from '#/games/platform/rooms/myTableStore'
import { createRoom } from '#/games/platform/rooms/roomCalls'
import { withoutTimeout } from '#/lib/withoutTimeout.testing'
import { useProgressStore } from '#/rewards/level/progressStore'
import { useWalletStore } from '#/rewards/walletStore'
import { currentAlert } from '#/ui/kit/notices/alertStore'
import { tap } from '#/ui/kit/taps/finger.testing'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { useLudoMatchStore } from './bot/ludoMatchStore'
import { BOT_TURN_S } from './bot/playBots'
import { LudoGame } from './LudoGame'
import { LudoLobby } from './lobby/LudoLobby'
import { newLudoGame } from './rules/ludoState'
import { pawnSetOf } from './stall/ludoPawnSets'
import { DEFAULT_LUDO_THEME } from './stall/ludoThemes'
import { LudoBoard } from './table/LudoBoard'
import { LUDO_TIMING } from './table/ludoTable'
import '#/ui/theme.css'

const { post, script, signIn } = claimStandIn()

async function renderLudo(path: string) {
  const at = (where: string, element: React.ReactNode) => ({ path: where, element })
  const router = createMemoryRouter([at('/ludo', <LudoGame />), at('/ludo/lobby', <LudoLobby />), at('*', <p>elsewhere</p>)], {
    initialEntries: [path],
  })
  await render(
    <div style={{ position: 'fixed', inset: 0 }}>
      <RouterProvider router={router} />
    </div>,
  )
  return router
}
const roll = () => page.getByRole('button', { name: 'Roll' })

beforeEach(async () => {
  await script('endTroubles')
  setLocale('en')
  useLudoMatchStore.getState().clear()
})

test('a game against the built-in opponents can be resumed and won', async () => {
  await storeTokens(null)
  const fresh = newLudoGame([3, 1], 0)
  const game = { ...fresh, progress: [[], [5, -1, -1, -1], [], [56, 56, 56, 55]], dice: 1 }
  useLudoMatchStore.getState().suspend({ game, kills: [0, 0, 0, 2], at: Date.now() })
  const { coins } = useWalletStore.getState()
  await renderLudo('/ludo')
  const end = page.getByRole('dialog', { name: 'Match over' })
  await expect.element(end).toBeVisible()
  await expect.element(end.getByRole('heading', { name: 'First place' })).toBeVisible()
  await expect.element(end.getByText('4 of 4 home · 2 taken')).toBeVisible()
  expect(useWalletStore.getState().coins).toBe(coins + 100)
  expect(useHistoryStore.getState().entries[0]).toMatchObject({ game: 'monch2', outcome: 'win', place: 1, coins: 100, xp: 80 })
  expect(useLudoMatchStore.getState().saved).toBeNull()
})

test('a paused game can be resumed, but one that the user has resigned can’t', async () => {
  await storeTokens(null)
  const leave = () => page.getByRole('button', { name: 'Leave the game' })
  const router = await renderLudo('/ludo')
  await expect.element(page.getByRole('heading', { name: 'Ludo' })).toBeInTheDocument()
  await expect.element(roll()).toBeEnabled()
  // They aren't real users, so there is nobody to visit, report or block.
  await expect.element(page.getByRole('button').filter({ hasText: 'Niloufar' })).toBeDisabled()
  await leave().first().click()
  await page.getByRole('button', { name: 'Finish later' }).click()
  await expect.element(page.getByText('elsewhere')).toBeVisible()
  await expect.poll(() => useLudoMatchStore.getState().saved?.game.seats).toEqual([3, 0, 1, 2])
  expect(useLudoMatchStore.getState().saved?.people).toEqual([9, 1, 4].map(sampleId))

  await router.navigate('/ludo')
  await leave().first().click()
  await page.getByRole('button', { name: 'Surrender' }).click()
  await expect.element(page.getByText('elsewhere')).toBeVisible()
  expect(useLudoMatchStore.getState().saved).toBeNull()
  expect(useHistoryStore.getState().entries[0]).toMatchObject({
    outcome: 'lose',
    place: 4,
    seats: 4,
    opponent: 'Golareh',
  })
})

test('without an account, a turn begins again when the user returns to the app, and so does its clock', async () => {
  await storeTokens(null)
  await renderLudo('/ludo')
  await expect.element(roll()).toBeEnabled()
  const elapsed = () => Number(document.querySelector('.turn-ring.is-key [stroke-dasharray]')!.getAttribute('stroke-dashoffset'))
  onTestFinished(() => void vi.useRealTimers())
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 10_000 })
  await expect.poll(elapsed).toBeGreaterThan(0.5)
  document.dispatchEvent(new Event('visibilitychange'))
  await expect.poll(elapsed).toBeLessThan(0.3)
})

test('a user who has finished is told so, and can leave the others without resigning', async () => {
  const me = Number(await signIn())
  const seats = [3, 0, 1, 2]
  const progress = [0, 1, 2, 3].map((seat) => Array(4).fill(seat === 3 ? 56 : -1))
  const board = { seats, turn: 0, dice: null, six_streak: 0, progress, ranking: [3] }
  const players = seats.map((seat) => ({ seat, user: { id: seat === 3 ? me : 900 + seat, name: `Player ${seat}` } }))
  const data = { id: 7, game: 'monch', version: 1, state: 'playing', players, me: { seat: 3, state: 'done' }, board }
  await script('trouble', { on: 'GET /games/matches/:id', status: 200, body: { data }, times: 99 })
  await renderLudo('/ludo?match=7')
  await expect.element(page.getByRole('status').filter({ hasText: 'First place. You can leave' })).toBeVisible()
  await page.getByRole('button', { name: 'Leave the game' }).first().click()
  await expect.element(page.getByRole('button', { name: 'Step out' })).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Surrender' })).not.toBeInTheDocument()
})

test('a match that doesn’t count has no winner, and isn’t recorded', async () => {
  const me = Number(await signIn())
  const board = { seats: [3, 1], turn: 0, dice: null, six_streak: 0, progress: [[], [0, 0, 0, 0], [], [0, 0, 0, 0]], ranking: [] }
  const players = [3, 1].map((seat) => ({ seat, user: { id: seat === 3 ? me : 901, name: `Player ${seat}` } }))
  const data = { id: 7, game: 'monch2', version: 1, state: 'void', players, me: { seat: 3 }, board }
  await script('trouble', { on: 'GET /games/matches/:id', status: 200, body: { data }, times: 99 })
  const { entries } = useHistoryStore.getState()
  await renderLudo('/ludo?match=7')
  const end = page.getByRole('dialog', { name: 'Match over' })
  await expect.element(end.getByRole('heading', { name: 'Game called off' })).toBeVisible()
  await expect.element(end.getByText('Player 1')).not.toBeInTheDocument()
  expect(useHistoryStore.getState().entries).toEqual(entries)
})

test('a new game against the built-in opponents asks before it replaces an unfinished one', async () => {
  await storeTokens(null)
  const saved = { game: newLudoGame([3, 1], 0), kills: [0, 0, 0, 0], at: Date.now() }
  useLudoMatchStore.getState().suspend(saved)
  const router = await renderLudo('/ludo/lobby?seats=2')
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect.element(page.getByText('elsewhere')).toBeVisible()
  expect(useLudoMatchStore.getState().saved).toEqual(saved)
  expect(useMyTableStore.getState().table).toBeNull()

  // Otherwise, the user's die rolls by itself.
  withoutTimeout(5000)
  await router.navigate('/ludo/lobby?seats=2')
  await page.getByRole('button', { name: 'New game' }).click()
  await page.getByRole('button', { name: 'Roll your dice' }).click()
  await expect.element(page.getByRole('button', { name: 'Leave the game' }).first()).toBeVisible()
  expect(useLudoMatchStore.getState().saved).toBeNull()
})

test('offline, the lobby offers a game of the same size against the computer', async () => {
  await signIn()
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'))
  onTestFinished(() => void vi.restoreAllMocks())
  const router = await renderLudo('/ludo/lobby?seats=2')
  await expect.element(page.getByText('elsewhere')).toBeVisible()
  expect(currentAlert()!.action!.label).toBe('Play the computer')
  currentAlert()!.action!.onPress()
  await expect.element(page.getByRole('button', { name: 'Leave the game' }).first()).toBeVisible()
  await router.navigate('/')
  await expect.poll(() => useLudoMatchStore.getState().saved?.game.seats).toEqual([3, 1])
})

test('a user who can’t join a friend’s table stays at their own', async () => {
  await signIn()
  const friends = (await createRoom('monch2', null, true)).room!
  await signIn()
  await script('trouble', { on: 'POST /games/rooms/:id/join', status: 409 })
  const router = await renderLudo('/ludo/lobby?seats=2')
  await expect.element(page.getByRole('button', { name: 'Invite a player' }).last()).toBeEnabled()
  await page.getByRole('button', { name: 'Enter a code' }).click()
  await page.getByRole('textbox', { name: 'Six-digit table code' }).fill(friends.code)
  await page.getByRole('button', { name: 'Join the game' }).click()
  await vi.waitFor(() => expect(currentAlert()).toMatchObject({ id: 'ludo.lobby' }))
  expect(router.state.location.pathname).toBe('/ludo/lobby')
})

test('on a small phone, the lobby shows all its buttons without scrolling', async () => {
  await signIn()
  const before = [innerWidth, innerHeight] as const
  await page.viewport(360, 568)
  onTestFinished(() => page.viewport(...before))
  await renderLudo('/ludo/lobby')
  await expect.element(page.getByRole('button', { name: 'Enter a code' })).toBeInViewport({ ratio: 1 })
})

test('a turn can be played by keyboard, and everything in it is announced', async () => {
  await storeTokens(null)
  // Messages normally show only briefly, and a busy page may not render meanwhile.
  const { sayMs } = LUDO_TIMING
  LUDO_TIMING.sayMs = 60_000
  onTestFinished(() => {
    LUDO_TIMING.sayMs = sayMs
  })
  // Otherwise, the built-in opponent takes over when the user is late.
  withoutTimeout(BOT_TURN_S * 1000)
  const fresh = newLudoGame([3, 1], 0)
  // Pawn 2 can capture the pawn that is two fields ahead of it.
  const game = { ...fresh, progress: [[], [48, -1, -1, -1], [], [10, 20, -1, -1]] }
  useLudoMatchStore.getState().suspend({ game, kills: [0, 0, 0, 0], at: Date.now() })
  await renderLudo('/ludo')
  const pawn = (name: string) => page.getByRole('button', { name })
  await expect.element(pawn('Green pawn 1, on field 23')).toBeDisabled()
  const key = roll().element() as HTMLElement
  key.focus()
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByText('You rolled 2')).toBeInTheDocument()
  await expect.element(pawn('Blue pawn 1, on field 11')).toHaveFocus()
  await userEvent.keyboard('{Tab}')
  await expect.element(pawn('Blue pawn 2, on field 21, captures a pawn')).toHaveFocus()
  await userEvent.keyboard('{Enter}')
  await expect.element(pawn('Blue pawn 2, on field 23')).toBeInTheDocument()
  await expect.element(pawn('Green pawn 1, not out yet')).toBeInTheDocument()
  await expect.element(page.getByRole('status').filter({ hasText: 'You captured a pawn' })).toBeInTheDocument()
  expect(document.activeElement).toBe(key)
  await expect.element(roll()).toBeEnabled()
})

// The user's pawns go up from field 0 to field 4, and to the left from field 5.
test.each<[where: string, pawns: [number, number], touched: number, across: number, down: number]>([
  ['the lower half of its field, two fields above another pawn', [1, 3], 1, 0, 0.4],
  ['its head, one field below another pawn', [1, 2], 0, 0, -1.3],
  ['its head, one field above another pawn', [1, 2], 1, 0, -1.3],
  ['the left half of its field, at the right of another pawn', [5, 6], 0, -0.4, 0],
  ['the right half of its field, at the left of another pawn', [5, 6], 1, 0.4, 0],
  ['the corner of its field that is next to another pawn', [4, 5], 1, 0.4, 0.4],
])('a pawn is moved by a tap on %s', async (_, pawns, touched, across, down) => {
  const state = { ...newLudoGame([3, 1], 0), dice: 3, progress: [[], [-1], [], pawns] }
  const onPick = vi.fn()
  await render(
    <div style={{ width: 300, margin: 20 }}>
      <LudoBoard me={3} mine pay={null} jump={0} state={state} theme={DEFAULT_LUDO_THEME} pawns={pawnSetOf('king')} onPick={onPick} />
    </div>,
  )
  const { x, y, width } = document.querySelector(`[data-pawn="3:${touched}"]`)!.getBoundingClientRect()
  await tap(new DOMRect(x + across * width, y + down * width, width, width))
  await expect.poll(() => onPick.mock.calls).toEqual([[touched]])
})

test.each([0, 3])('a pawn of seat %i isn’t counted on another one’s field before it arrives', async (walker) => {
  // There, both are on the same field.
  const meeting = [45, 0, 0, 6]
  const board = (steps: number) => {
    const progress = meeting.map((at, seat) => (at ? [seat === walker ? at - steps : at] : []))
    const state = { ...newLudoGame([0, 3], 0), progress }
    return <LudoBoard me={3} mine={false} pay={null} jump={0} state={state} theme={DEFAULT_LUDO_THEME} pawns={pawnSetOf('king')} />
  }
  const { rerender } = await render(board(3))
  // On a busy machine, the pawn may have arrived before the test looks.
  const counted: boolean[] = []
  const listener = new MutationObserver(() => {
    if (document.querySelector('[data-walks]')) counted.push(document.querySelector('.pawn-stack') !== null)
  })
  listener.observe(document.body, { childList: true, subtree: true, attributes: true })
  onTestFinished(() => listener.disconnect())
  await rerender(board(0))
  await expect.poll(() => document.querySelector('.pawn-stack')?.textContent).toBe('2')
  expect(new Set(counted)).toEqual(new Set([false]))
})

test('in an online match the server rolls the die, and the user wins when the opponent leaves', async () => {
  startRealtime()
  watchUserChannel(await signIn())
  const { room } = await createRoom('monch2')
  const { token } = await (await post('auth/guest', { device_id: crypto.randomUUID() })).json()
  const requestAsFriend = async (path: string, json: object) => {
    const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` }
    return (await fetch(`${buildSettings.apiRoot}/games/${path}`, { method: 'POST', headers, body: JSON.stringify(json) })).json()
  }
  const { match } = await requestAsFriend(`rooms/${room!.id}/join`, {})
  // If the match loads late, the phone may already have read the XP with its reward: 25 for the day and 40 for the match.
  useProgressStore.setState({ xp: 65 })
  const router = await renderLudo(`/ludo?match=${match.id}`)
  await expect.element(page.getByText('Your turn')).toBeVisible()
  await roll().click()
  await vi.waitFor(async () => expect(await matchSince(match.id, 0)).toMatchObject({ events: [{ action: 'roll', seat: 3 }] }))
  await requestAsFriend(`ludo/matches/${match.id}/leave`, {})
  const end = page.getByRole('dialog', { name: 'Match over' })
  await expect.element(end.getByRole('heading', { name: 'First place' })).toBeVisible()
  await expect.element(end.getByText(/left the game$/)).toBeVisible()
  await expect.element(end.getByText('+30')).toBeVisible()
  await expect.element(end.getByText('35 XP to the next level')).toBeVisible()

  // Opening the finished match again shows its result, but doesn't pay again.
  const { entries } = useHistoryStore.getState()
  await router.navigate('/elsewhere')
  await router.navigate(`/ludo?match=${match.id}`)
  await expect.element(end.getByRole('heading', { name: 'First place' })).toBeVisible()
  expect(useHistoryStore.getState().entries).toEqual(entries)
})

test.each([
  ['small phone', 360, 568, 300],
  ['split screen', 360, 395, 240],
  ['wide split screen', 412, 380, 225],
  ['phone in landscape', 640, 312, 310],
])('on a %s, board and die are in view together, and no number of coins displaces a button', async (_, width, height, least) => {
  await storeTokens(null)
  useWalletStore.setState({ coins: 3_456_789, diamonds: 123_456 })
  await page.viewport(width, height)
  await renderLudo('/ludo')
  await expect.element(roll()).toBeVisible()
  const boxOf = (element: Element) => element.getBoundingClientRect()
  const board = () => boxOf(document.querySelector('.ludo-board')!)
  // The table scrolls there in the next frame.
  await expect
    .poll(() => [board().top >= 0, board().bottom <= height, boxOf(roll().element()).bottom <= height])
    .toEqual([true, true, true])
  expect(board().width).toBeGreaterThanOrEqual(least)
  const settings = boxOf(page.getByRole('button', { name: 'Settings' }).element())
  expect([settings.left >= 0, settings.right <= width]).toEqual([true, true])
})
