import { serverMsUntil } from '#/core/net/serverClock'
import { useSessionStore } from '#/core/net/sessionStore'
import { gameScreen, matchPath } from '#/games/platform/gamePaths'
import { type FollowedMatch, followMatch } from '#/games/platform/match/followMatch'
import type { GameMatch, MatchPlayer, MatchResult, PresenceBySeat } from '#/games/platform/match/gameMatch'
import { numberOf } from '#/lib/readFields'
import { applyLudoStep, type LudoStep } from './applyLudoStep'
import { leaveLudoMatch, ludoMove, ludoRoll, setLudoAway } from './ludoCalls'
import { STEP_MS, stepsOf } from './ludoMotion'
import { OWN_SEAT } from './ludoSeats'
import { isLudoOver, ludoStateFromWire } from './ludoState'
import { isMyTurn, type LudoTableHandle } from './ludoTable'
import { type LudoSeat, takeSeat } from './takeSeat'

/** After a roll, and after the last step of a walk, before the next step is shown. */
const ROLL_MS = 260
const REST_MS = 60
/** Between the last move and the end screen. */
const END_MS = 900
/** Steps that led to the end may still be on their way. */
const STRAY_MS = 2500

interface MatchAudience {
  /** The match as it stands, whenever it was read whole. */
  adopt: (match: GameMatch) => unknown
  over: (result: MatchResult) => unknown
  /** The person can't or may no longer be here. Another game has its own place. */
  leave: (path?: string) => unknown
}

export interface LudoMatch extends LudoSeat {
  /** Gives the match up. */
  surrender: () => void
  /** Leaves the table, and means to stay away. */
  stepOut: () => void
}

const bySeat = <Value>(players: readonly MatchPlayer[], read: (player: MatchPlayer) => Value, none: Value): Value[] =>
  [0, 1, 2, 3].map((seat) => {
    const player = players.find((one) => one.seat === seat)
    return player ? read(player) : none
  })

/** Where the person sits; null for who only looks on. */
function seatIn({ me }: GameMatch): number | null {
  if (!me) return null
  const seat = numberOf(me.seat)
  return seat !== null && seat >= 0 && seat <= 3 ? seat : OWN_SEAT
}

/** Shows a match of the server's at this table: it decides every roll and move. */
export function followLudo(id: number, table: LudoTableHandle, watch: boolean, audience: MatchAudience): LudoMatch {
  const { store, later } = table
  const { getState: get, setState: set } = store
  let result: MatchResult | null = null
  let ended = false
  let stopEnd = () => {}
  let pass = () => {}

  function adopt(match: GameMatch): void {
    if (gameScreen(match.game) !== 'ludo' || match.game === 'quiz') return void audience.leave(matchPath(match.game, id, watch))
    if (match.me?.state === 'forfeit' && !watch) return void audience.leave()
    const seat = seatIn(match)
    const { players, board, deadline_at } = match
    table.replace({
      game: ludoStateFromWire(board),
      ...{ me: seat ?? OWN_SEAT, watching: watch || seat === null, deadlineAt: deadline_at },
      kills: bySeat(players, ({ kills }) => numberOf(kills) ?? 0, 0),
      coins: bySeat(players, ({ coins }) => numberOf(coins) ?? 0, 0),
      presence: Object.fromEntries(players.flatMap(({ seat: at, presence }) => (presence ? [[at, presence]] : []))) as PresenceBySeat,
    })
    audience.adopt(match)
  }

  /** Holds the next step back until this one has been seen. */
  function play(step: LudoStep): Promise<void> | void {
    const { game, me, watching } = get()
    if (step.action === 'forfeit') {
      if (step.seat === me && !watching) audience.leave()
      return
    }
    const applied = applyLudoStep(game, step)
    if (!applied) throw new Error(`ludo: step ${step.version} doesn't fit the board`)
    set({ replaying: true })
    table.show(applied, ({ coins = 0 }) => coins)
    const steps = stepsOf(applied.events)
    return new Promise((resolve) => {
      pass = resolve
      later(steps ? steps * STEP_MS + REST_MS : ROLL_MS, () => {
        set({ replaying: false })
        resolve()
        endIfOver()
      })
    })
  }

  /** A match also ends where everybody else has left: its board is then as they left it. */
  function endIfOver(): void {
    if (!result || ended || get().replaying) return
    stopEnd()
    const settled = result
    stopEnd = later(isLudoOver(get().game) ? END_MS : STRAY_MS, () => {
      if (get().replaying) return
      ended = true
      audience.over(settled)
    })
  }

  const followed: FollowedMatch = followMatch<LudoStep>(
    id,
    {
      adopt: (match) => {
        pass()
        adopt(match)
        endIfOver()
      },
      play,
      hear: ({ deadlineAt, presence, result: told }) => {
        if (deadlineAt !== undefined) set({ deadlineAt })
        if (presence) set({ presence })
        if (told) {
          result = told
          endIfOver()
        }
      },
      fail: () => void audience.leave(),
    },
    watch,
  )

  async function ask(send: (version: number) => Promise<unknown>): Promise<void> {
    set({ asking: true })
    const done = await followed.act(send)
    set({ asking: false })
    if (!done) table.dropDie()
  }

  const seat = takeSeat(table, {
    roll: () => ask((version) => ludoRoll(id, version)),
    move: (pawn) => ask((version) => ludoMove(id, pawn, version)),
    back: () => void setLudoAway(id, false),
  })

  /** Seconds since the person's time was up. The server plays for who is away, so it's told, and once more in case that was lost. */
  let late = 0
  const clock = setInterval(() => {
    const now = get()
    const isLate = isMyTurn(now) && !result && now.deadlineAt !== null && serverMsUntil(now.deadlineAt) === 0
    late = isLate ? late + 1 : 0
    if (late === 1) set({ autoplay: true })
    if (late === 1 || late === 3) void setLudoAway(id, true)
  }, 1000)

  return {
    ...seat,
    surrender: () => void leaveLudoMatch(id).catch(() => {}),
    stepOut: () => void setLudoAway(id, true, true),
    leave: () => {
      seat.leave()
      clearInterval(clock)
      followed.stop()
    },
  }
}

/** What the match has brought the person. */
export function prizeOf({ players, void: isVoid }: MatchResult): { coins: number; xp: number } {
  const own = players.find(({ user_id }) => String(user_id) === String(useSessionStore.getState().userId))
  return isVoid || !own ? { coins: 0, xp: 0 } : { coins: numberOf(own.coins) ?? 0, xp: numberOf(own.xp) ?? 0 }
}
