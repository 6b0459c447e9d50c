import { serverMsUntil } from '#/core/clock/serverClock'
import { matchPath } from '#/games/platform/gamePaths'
import { gameOf } from '#/games/platform/games'
import { createEventWire, followMatch, parseActionResponse } from '#/games/platform/match/followMatch'
import { type GameMatch, type MatchResult, ownSeat, presenceOf } from '#/games/platform/match/gameMatch'
import { syncMatch } from '#/games/platform/match/matchCalls'
import { takeStashedMatch } from '#/games/platform/match/stashedMatch'
import { onForeground } from '#/lib/foreground'
import { numberOf } from '#/lib/readFields'
import { monch as ludo } from '../game'
import { OWN_SEAT } from '../rules/ludoSeats'
import { isLudoBoard, ludoSeatToMove, ludoStateFromWire } from '../rules/ludoState'
import { createLudoSeat, type LudoSeat } from '../table/createLudoSeat'
import { STEP_MS, stepsOf } from '../table/ludoMotion'
import { isMyTurn, type LudoTableHandle } from '../table/ludoTable'
import { applyLudoStep, type LudoStep } from './applyLudoStep'
import { type LudoMatchPlayer, leaveLudoMatch, ludoMove, ludoRoll } from './ludoCalls'

/** Pause before the next step is shown, after a roll and after a pawn's last step. */
const ROLL_MS = 260
const REST_MS = 60
/** Pause between the last move and the end screen. */
const END_MS = 900

interface MatchAudience {
  /** Called whenever the whole match has loaded. */
  onMatch: (match: GameMatch) => unknown
  onResult: (result: MatchResult) => unknown
  /** The user can't stay in this match. `path`: the match belongs to another game's screen. */
  onLeave: (path?: string) => unknown
}

export interface LudoMatch extends LudoSeat {
  /** Resigns. */
  surrender: () => void
  /** Leaves the table without the intention to return. */
  leaveForGood: () => void
}

const countsOf = (players: readonly LudoMatchPlayer[], what: 'kills' | 'coins'): number[] =>
  [0, 1, 2, 3].map((seat) => numberOf(players.find((player) => player.seat === seat)?.[what]) ?? 0)

const isLudo = ({ game }: GameMatch) => gameOf(game)?.home === ludo.home

/** Matches of other games are shown elsewhere, so they need no board here. */
const hasBoard = (match: GameMatch) => !isLudo(match) || isLudoBoard(ludoStateFromWire(match.board))

const wire = createEventWire<LudoStep>(async (id) => {
  const match = await syncMatch(id)
  if (!hasBoard(match)) throw new Error('the reply holds no board')
  return match
})

/** Shows an online match at this table. The server decides every roll and move. */
export function followLudo(id: number, table: LudoTableHandle, watch: boolean, audience: MatchAudience): LudoMatch {
  const { store, runAfter } = table
  const { getState: get, setState: set } = store

  function showMatch(match: GameMatch, moved: boolean): void {
    if (!isLudo(match)) return void audience.onLeave(matchPath(match.game, id, watch))
    if (match.me?.state === 'forfeit' && !watch) return void audience.onLeave()
    if (moved) resetTable(match)
    audience.onMatch(match)
  }

  function resetTable(match: GameMatch): void {
    const seat = ownSeat(match, watch)
    const { players, board, deadline_at } = match
    table.replaceState({
      game: ludoStateFromWire(board),
      me: seat ?? OWN_SEAT,
      watching: seat === null,
      deadlineAt: deadline_at,
      kills: countsOf(players, 'kills'),
      coins: countsOf(players, 'coins'),
      presence: presenceOf(players),
    })
  }

  /** Resolves after the step has been shown, which delays the next one. */
  function showStep(step: LudoStep): Promise<void> | false {
    const { game, me, watching } = get()
    if (step.action === 'forfeit' && step.seat === me && !watching) audience.onLeave()
    // When a player leaves, the game changes for the others, and only the whole match contains the new state.
    if (step.action === 'forfeit' || step.seat !== ludoSeatToMove(game)) return false
    const applied = applyLudoStep(game, step)
    if (!applied) return false
    set({ replaying: true, asking: false })
    table.showResult(applied, ({ coins = 0 }) => coins)
    const steps = stepsOf(applied.events)
    return new Promise((resolve) => {
      runAfter(steps ? steps * STEP_MS + REST_MS : ROLL_MS, () => {
        set({ replaying: false })
        resolve()
      })
    })
  }

  const known = takeStashedMatch(id)
  const followed = followMatch<LudoStep>(
    id,
    {
      showMatch,
      showStep,
      onUpdate({ deadlineAt, presence, result }) {
        if (deadlineAt !== undefined) set({ deadlineAt })
        if (presence) set({ presence })
        if (!result) return
        set({ ended: true })
        runAfter(END_MS, () => audience.onResult(result))
      },
      onUnavailable: () => void audience.onLeave(),
    },
    { wire, watch, knownMatch: known && hasBoard(known) ? known : null },
  )

  let latestRequest = 0
  async function sendAction(send: (version: number) => Promise<unknown>): Promise<void> {
    const request = ++latestRequest
    set({ asking: true })
    const done = await followed.performAction(async (version) => parseActionResponse<LudoStep>(await send(version)))
    if (request !== latestRequest) return
    set({ asking: false })
    if (!done) table.dropDie()
  }

  /**
   * Seconds since the user's turn expired. The server is told that the user is away, so that it plays for them. This is repeated once, in
   * case the first message was lost.
   */
  let secondsLate = 0
  const seat = createLudoSeat(table, {
    roll: () => sendAction((version) => ludoRoll(id, version)),
    move: (pawn) => sendAction((version) => ludoMove(id, pawn, version)),
    onReturn: () => {
      // The user is back, so the same turn must not mark them as away again.
      secondsLate = 3
      followed.setAway(false)
    },
  })

  const clock = setInterval(() => {
    const now = get()
    const isLate = isMyTurn(now) && !now.asking && now.deadlineAt !== null && serverMsUntil(now.deadlineAt) === 0
    secondsLate = isLate ? secondsLate + 1 : 0
    if (secondsLate === 1) set({ autoplay: true })
    if (secondsLate === 1 || secondsLate === 3) followed.setAway(true)
  }, 1000)
  const stopReturns = onForeground(seat.endAutoplay)

  return {
    ...seat,
    surrender: () => void leaveLudoMatch(id).catch(() => {}),
    leaveForGood: () => followed.setAway(true, true),
    leaveSeat: () => {
      seat.leaveSeat()
      clearInterval(clock)
      stopReturns()
      followed.stop()
    },
  }
}
