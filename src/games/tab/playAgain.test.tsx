/*
 * Checks the screens at the end of online matches: which ways to play again they offer, whom a tap
 * on a player opens, and when missing coins are explained. The first test runs the same steps for
 * several games, with `ENDS` building each game's end screen from one parsed match. The ludo tests
 * after it skip the match and hand players and standings straight to the screen.
 */
import { MemoryRouter } from 'react-router'
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { loadTexts } from '#/core/i18n/dictionaries'
import { setLocale } from '#/core/i18n/locale'
import { useSessionStore } from '#/core/session/sessionStore'
import { toPerson } from '#/people/person'
import { usePersonSheet } from '#/people/personSheetStore'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { toChessMatchView } from '../chess/online/chessMatchState'
import { GameEnd } from '../chess/online/GameEnd'
import { followFootball } from '../football/match/followFootball'
import { MatchEnd } from '../football/match/MatchEnd'
import { createMatchScreen, type OpenedMatch } from '../football/match/matchTools'
import { LudoEndScreen, LudoMatchEnd } from '../ludo/table/LudoEndScreen'
import type { LudoPlayer } from '../ludo/table/useLudoPlayers'
import { gamesState } from '../platform/hub/hubStore'
import { parseRoom } from '../platform/hub/rooms'
import { type GameMatch, parseMatch } from '../platform/match/gameMatch'
import { OnlineYahtzeeTable } from '../yahtzee/online/OnlineYahtzeeTable'
import { YahtzeeMatchEnd } from '../yahtzee/table/YahtzeeEndScreen'
import '#/ui/theme.css'

const { signIn } = claimStandIn()

/**
 * The keys are the game ids that go into `parseMatch`, and the first test takes its cases from
 * them. A game added here is therefore tested with all three origins.
 */
const ENDS: Record<string, (match: GameMatch) => React.ReactNode> = {
  chess: (match) => {
    const state = { watching: false, moves: [], pending: null, version: 1, crowd: 0, notice: null, reviewPly: null, fresh: false }
    return <GameEnd id={1} state={{ ...state, phase: 'over', view: toChessMatchView(match) }} onReview={vi.fn()} onExit={vi.fn()} />
  },
  football: (match) => {
    // The callback's result is an empty object, cast to the type that `followFootball` itself asks
    // for, so the cast follows any change to that signature.
    const sync = followFootball(1, () => ({}) as ReturnType<Parameters<typeof followFootball>[1]>, match)
    return <MatchEnd match={{ sync, screen: createMatchScreen() } as OpenedMatch} xpBefore={null} onGames={vi.fn()} />
  },
  monch: (match) => {
    // Seat 0 is the user here, in line with the first test, which puts the signed-in user there.
    const players = match.players.map(({ seat }) => ({ name: `Player ${seat}`, me: seat === 0 }) as LudoPlayer)
    const standings = players.map((_, seat) => ({ seat, captures: 0, home: 0, pawns: 4 }))
    // `void` is a prop with the value true here, not the operator. It marks the match as called
    // off.
    return <LudoMatchEnd match={match} players={players} standings={standings} coins={0} xpBefore={0} xp={0} void onLeave={vi.fn()} />
  },
  yahtzee: (match) => <YahtzeeMatchEnd table={new OnlineYahtzeeTable(match, false)} onBack={vi.fn()} />,
}

// Four games with three origins make 12 cases. `others` is the expected number of "New opponent"
// buttons: one after a friend's table, where it is offered besides "Play again", and none after
// the other two.
test.each(
  Object.keys(ENDS).flatMap((game) => [
    { game, from: 'a friend’s table', code: '738201', isPublic: false, others: 1 },
    { game, from: 'a public table', code: '738201', isPublic: true, others: 0 },
    { game, from: 'the search', code: undefined, isPublic: false, others: 0 },
  ]),
)('after a match of $game from $from that was called off, only a friend can be asked again', async ({ game, code, isPublic, others }) => {
  setLocale('en')
  await loadTexts()
  await signIn()
  // The match must contain the signed-in user, so the real id is read from the session. The next
  // number serves as the opponent's id.
  const me = Number(useSessionStore.getState().userId)
  const players = [me, me + 1].map((id, seat) => ({ seat, user: { id, name: `Player ${seat}` } }))
  // Chess gets a verdict on its board as well. In chess notation, `*` stands for a game without a
  // result.
  const board = game === 'chess' ? { verdict: { result: '*', reason: 'aborted' } } : {}
  const match = parseMatch({ id: 1, game, state: 'void', players, code, board, result: { void: true, players: [] } })!
  // The table carries the same code and match id as the match, which connects the two. Only
  // `private` differs between a friend's table and a public one.
  const table = parseRoom({ id: 5, game, code, match_id: 1, state: 'closed', private: !isPublic })!
  // A match from the search has no code, so no table is stored for it.
  gamesState().set({ roomsWire: code ? { 5: table } : {} })
  await render(ENDS[game]!(match), { wrapper: MemoryRouter })
  await expect.element(page.getByRole('button', { name: 'Play again' })).toBeVisible()
  // This count is read once, without waiting. It is reliable only because "Play again" has been
  // seen before, so the screen is already drawn; otherwise an expected 0 could pass on an empty
  // page.
  expect(page.getByRole('button', { name: 'New opponent' }).elements()).toHaveLength(others)
})

test('after a match of ludo, a tap on an opponent shows them, but not on one that the computer has played', async () => {
  setLocale('en')
  await loadTexts()
  // The user in seat 0 has no person. Omid, in the last seat, is the one whom the computer has
  // played, and what tells him apart here is his id.
  const people = [null, toPerson({ id: 7, name: 'Reza' }), toPerson({ id: 8, name: 'Sara' }), toPerson({ id: 90_000_001, name: 'Omid' })]
  const players = people.map((person, seat) => ({ name: person?.name ?? 'Me', me: seat === 0, person }) as LudoPlayer)
  const standings = players.map((_, seat) => ({ seat, captures: 0, home: 0, pawns: 4 }))
  const end = { standings, coins: 0, xpBefore: 0, xp: 0, players, watching: false, onAgain: vi.fn(), onLeave: vi.fn() }
  await render(<LudoEndScreen {...end} />, { wrapper: MemoryRouter })
  await page.getByRole('button', { name: 'Options for Sara' }).click()
  expect(usePersonSheet.getState().person).toMatchObject({ id: 8 })
  // The name matches as a part of the label, so this counts the buttons of all players. Of four
  // seats, the user and Omid have none, which leaves Reza and Sara.
  expect(page.getByRole('button', { name: 'Options for' }).elements()).toHaveLength(2)
})

test('the winner of an online match of ludo reads why there are no coins', async () => {
  setLocale('en')
  await loadTexts()
  const players = [{ name: 'Me', me: true }, { name: 'Reza' }] as LudoPlayer[]
  // The user's seat comes first in the standings, which makes them the winner.
  const standings = players.map((_, seat) => ({ seat, captures: 0, home: 0, pawns: 4 }))
  const end = { standings, xpBefore: 0, xp: 0, players, watching: false, onAgain: vi.fn(), onLeave: vi.fn() }
  // Passing `rematch` is the only difference between the two renders below, so it is what makes
  // the screen explain the missing coins.
  const rematch = { main: { label: 'Play again', onClick: vi.fn() } }
  const { rerender } = await render(<LudoEndScreen {...end} coins={0} rematch={rematch} />, { wrapper: MemoryRouter })
  await expect.element(page.getByText('No coins this time.')).toBeVisible()
  // Games against the computer on this phone have other rules.
  await rerender(<LudoEndScreen {...end} coins={0} />)
  expect(page.getByText('No coins this time.').elements()).toHaveLength(0)
})
