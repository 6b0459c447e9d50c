/*
 * Plays a match whose dice and rules are the server's, and turns what the server reports into
 * animations on a table. `followMatch` delivers either a whole match, which `adopt` lays out at
 * once, or single turns, which `showTurn` plays event by event before their state is set. The
 * user's own actions go through `send`, whose reply comes back as such a turn. `busy` ties this
 * together: it is true until the match is ready, while a turn is shown and while a call is under
 * way, and it holds back each action but `resign` and `next`.
 */
import { haptic } from '#/core/device/haptics'
import type { TextKey } from '#/core/i18n/translate'
import { FAILURE_TEXTS, failureOf } from '#/core/net/failure'
import { type FollowedMatch, followMatch, type MatchWire } from '#/games/platform/match/followMatch'
import { ownSeat } from '#/games/platform/match/gameMatch'
import { alertMatchCancelled } from '#/games/platform/match/matchAlerts'
import { prizeOf } from '#/games/platform/match/matchPrize'
import { type NardSide, otherNardSide } from './nardBoard'
import {
  cubeNard,
  fetchNardMatch,
  leaveNardMatch,
  type NardMatch,
  type NardReply,
  type NardTurn,
  type NardTurnEvent,
  type NardTurnRow,
  onNardTurn,
  playNard,
  rollNard,
} from './nardCalls'
import { nardLayoutBoard, sameNardBoard } from './nardLayout'
import { nardNextGame, newNardMatch } from './nardMatch'
import { type NardActions, nardHands } from './nardTable'

/**
 * In milliseconds. A double played in four steps that ends a game takes 900 + 4 × 430 + 3500 =
 * 6120, well within `MAX_TURN_MS`.
 */
export const NARD_ONLINE_TIMING = { tumble: 900, step: 430, blocked: 1400, pause: 3500 }

const ERROR_MS = 2500
/** The longest time in ms that showing a turn may take, including a game's result. */
const MAX_TURN_MS = 15_000
const MAX_WAITING = 4

/** The match has been read again by the time the user reads this, so an outage is over. */
function troubleOf(error: unknown): TextKey {
  const why = failureOf(error)
  return why === 'refused' || why === 'offline' ? 'nard.stale' : FAILURE_TEXTS[why]
}

/**
 * `read` is added in `open`, because it depends on whether the table already shows a match.
 */
const wire: Omit<MatchWire<NardTurn, NardMatch>, 'read'> = {
  async since(id, version) {
    const match = await fetchNardMatch(id, version)
    const { rows, nard: state, deadline_at: deadlineAt } = match
    const [row, ...more] = rows
    // The response contains only the state after the last row, so several rows can't be shown step by step.
    return row && !more.length ? { steps: [{ version: row.version, row, state, deadlineAt }], deadlineAt } : { match }
  },
  listen: (id, listener) => onNardTurn((matchId, turn) => matchId === id && listener({ steps: [turn], deadlineAt: turn.deadlineAt })),
}

/** A match on the server, which rolls the dice and checks the moves. */
export function joinNardMatch(id: number, watch: boolean) {
  const hands = nardHands(newNardMatch(3))
  const { table, pause, say } = hands
  const { getState: now, setState: set } = table
  let followed: FollowedMatch<NardTurn, NardMatch> | null = null
  /** The animation of the first roll, if the match was opened right at its start. */
  let opening: Promise<void> | null = null
  // A counter, so that the end of one turn can't clear `busy` while another is still being shown.
  let showing = 0
  let sending = false
  let left = false
  /** Ends the display of a game's result early. */
  let goOn = () => {}

  const tellBusy = () => set({ busy: showing > 0 || sending || !now().ready })
  tellBusy()

  function fail(error: TextKey): void {
    set({ error })
    // Clears only its own error: a different one that came up in the meantime stays.
    void pause(ERROR_MS).then(() => now().error === error && set({ error: null }))
  }

  /** Shows the match's current state without replaying what led to it. */
  function adopt(match: NardMatch, moved: boolean): void {
    if (!moved) return
    const isFirst = !now().ready
    const seat = ownSeat(match, watch)
    const { nard, players, stats, deadline_at: deadline, rows, version } = match
    // A watcher has no seat and looks from side 0, with that side's user as `near`.
    const me = seat === 1 ? 1 : 0
    const userAt = (side: NardSide) => players.find((player) => player.seat === side)?.user ?? null
    const watching = seat === null
    const [near, opponent] = [watching ? userAt(me) : null, userAt(otherNardSide(me))]
    hands.lay(nard, { ready: true, error: null, me, opponent, watching, near, stats, deadline })
    const [first] = rows
    // At version 1 with the row `open`, no one has moved yet. The table goes back to before the
    // roll, and the row is then played like any turn. `play` awaits `opening`, so later turns
    // can't start before it ends.
    if (isFirst && version === 1 && first?.action === 'open') {
      set({ state: { ...nard, phase: 'opening', dice: [] }, dice: null })
      opening = showTurn({ version, row: first, state: nard, deadlineAt: deadline })
    }
    tellBusy()
  }

  const throwDice = (side: NardSide, dice: readonly number[]) => hands.throwDice(side, dice, NARD_ONLINE_TIMING.tumble)

  async function showEvent(event: NardTurnEvent, { row, state }: NardTurn): Promise<void> {
    const isMine = (side: NardSide) => !now().watching && side === now().me
    switch (event.t) {
      case 'opening':
        await throwDice(event.turn ?? 0, event.dice)
        if (event.turn === null) return say('nard.opening.tie')
        return say(isMine(event.turn) ? 'nard.opening.you' : 'nard.opening.them', event.turn)
      case 'roll':
        return throwDice(event.side, event.dice)
      case 'blocked':
        say(isMine(event.side) ? 'nard.blocked' : 'nard.theyBlocked', event.side)
        await pause(NARD_ONLINE_TIMING.blocked)
        return set({ dice: null })
      case 'step':
        // The user's own steps are already on the board.
        if (isOwn(row)) return
        await pause(NARD_ONLINE_TIMING.step)
        return hands.show(event.side, event.step)
      case 'double':
        if (isMine(event.side)) return say('nard.double.wait')
        haptic('warning')
        return say('nard.double.offer', event.side)
      case 'take':
      case 'drop':
        if (!isMine(event.side)) say(event.t === 'take' ? 'nard.double.took' : 'nard.double.dropped', event.side)
        return
      case 'game': {
        hands.ring(event.result.winner)
        if (state.phase === 'over') return
        const { match } = now().state
        // Built from the table's own state, because the state after the row may already belong to
        // the next game. The new score comes from the event.
        const ended = { ...now().state, phase: 'gameover' as const, last: event.result, match: { ...match, score: event.score } }
        set({ state: ended, dice: null })
        // Ends with the pause or with a call of `goOn`, whichever comes first.
        return Promise.race([pause(NARD_ONLINE_TIMING.pause), new Promise<void>((resolve) => (goOn = resolve))])
      }
      case 'next':
        return hands.lay(nardNextGame(now().state))
    }
  }
  // An `auto` row can carry the user's seat, but the server chose its steps, so they still have to
  // be shown.
  const isOwn = (row: NardTurnRow) => !now().watching && row.seat === now().me && row.action !== 'auto'

  async function showTurn(turn: NardTurn): Promise<void> {
    showing++
    tellBusy()
    try {
      await showRow(turn)
    } finally {
      // In `finally`, so that a turn that fails while it is shown doesn't leave the table busy.
      showing--
      tellBusy()
    }
  }

  async function showRow(turn: NardTurn): Promise<void> {
    const { row, state, deadlineAt } = turn
    // The server has played for the user, so their unfinished move is discarded.
    if (!isOwn(row) && now().played.length) hands.lay(now().state)
    // The table keeps the state from before the row until all events are shown; `game` and `next`
    // build on it.
    for (const event of row.events) await showEvent(event, turn)
    set({ state, deadline: deadlineAt })
    // The animated steps normally lead to this very board. If they don't, the checkers are laid
    // out anew from the server's state.
    if (!sameNardBoard(nardLayoutBoard(now().layout), state.board)) hands.lay(state)
    if (state.phase !== 'move') set({ dice: null })
    // Must follow the new `state`, since the chance to win is worked out from it.
    hands.note(
      row.seat,
      row.events.some((event) => event.t === 'step' && event.step.hit),
    )
  }

  // Makes one call at a time, for the version that `act` passes in. If the result doesn't count,
  // the user is told why and the board goes back to the last known state.
  async function send(call: (version: number) => Promise<NardReply>): Promise<void> {
    if (sending || !followed) return
    sending = true
    tellBusy()
    let trouble: TextKey = 'nard.stale'
    const counts = await followed.act(async (version) => {
      try {
        const { match, events } = await call(version)
        const { nard: state, deadline_at: deadlineAt, stats } = match
        set({ stats })
        // With the user's seat and an action other than `auto`, `isOwn` holds, so steps already
        // made on the board aren't played a second time.
        return {
          steps: [{ version: match.version, row: { version: match.version, seat: now().me, action: 'mine', events }, state, deadlineAt }],
        }
      } catch (error) {
        // Noted here, because outside only the missing result of `act` is seen, not the error.
        trouble = troubleOf(error)
        throw error
      }
    })
    // The user can't act again until the result has been shown.
    if (counts) await followed.receive({})
    sending = false
    // The reply can arrive after the table was left, and then nothing on it is changed any more.
    if (left) return
    if (!counts) {
      fail(trouble)
      // Resets the board, so that the user can make the move again.
      if (!showing) hands.lay(now().state)
    }
    tellBusy()
  }

  const isMyTurn = (phase: string) => !now().busy && now().state.phase === phase && now().state.turn === now().me
  const cube = (what: 'double' | 'take' | 'drop') => () => {
    if (!now().busy) void send((version) => cubeNard(id, version, what))
  }

  const act: NardActions = {
    roll() {
      if (isMyTurn('roll')) void send((version) => rollNard(id, version))
    },
    step(step) {
      if (isMyTurn('move')) hands.step(step)
    },
    undo() {
      if (isMyTurn('move')) hands.undo()
    },
    commit() {
      if (!isMyTurn('move')) return
      // Empties `played`, so the steps can't be undone while the server checks them.
      const steps = hands.handOver()
      void send((version) => playNard(id, version, steps))
    },
    double: cube('double'),
    take: cube('take'),
    drop: cube('drop'),
    resign() {
      // Doesn't look at `busy`, so a match can be given up while a turn is being shown.
      void leaveNardMatch(id).then(
        (match) => followed?.take(match),
        () => {},
      )
    },
    // Wrapped in a function, because `goOn` is replaced whenever a game's result is shown.
    next: () => goOn(),
  }

  // Starts following the match and returns the function that ends it. `read` asks for the rows
  // after version 0 until a match is shown; later, -1 leaves `since` out of the request.
  function open(): () => void {
    left = false
    followed = followMatch<NardTurn, NardMatch>(
      id,
      {
        adopt,
        async play(turn) {
          await opening
          await showTurn(turn)
        },
        listener({ result }) {
          if (!result) return
          if (!result.void) return set({ prize: prizeOf(result) })
          alertMatchCancelled()
          set({ gone: true })
        },
        fail: () => set({ gone: true }),
      },
      // The first request includes the rows, to show the first roll of a match that has just begun.
      {
        wire: { ...wire, read: () => fetchNardMatch(id, now().ready ? -1 : 0) },
        watch,
        longestStep: MAX_TURN_MS,
        mostWaiting: MAX_WAITING,
      },
    )
    const { stop } = followed
    return () => {
      left = true
      stop()
      // Clears the timers, so a pause that is still running never resolves and the turn being
      // shown stops there.
      hands.leave()
    }
  }

  return { table, act, open }
}
